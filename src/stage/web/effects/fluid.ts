/*
 * Draws an animated backdrop as a custom element whose look is driven by its attributes. Shader
 * settings come from the hash string, then from the preset, then fall back to 0, while blur and
 * dim are read directly. Three layers are stacked: the shader picture at the bottom, the grain
 * above it and the dim colour on top. Connecting builds the picture and disconnecting stops and
 * drops it; attribute changes in between restyle the layers and hand the running picture a new
 * scene.
 */
import { AT, COLOR_FIELDS, fluidIntToHex, parseHashNumbers, presetNumbers } from '../../common/fluid-tune.ts';
import { fluidSource } from './fluid-patterns.ts';
import { createShaderCanvas, rgb, type Scene, type ShaderCanvas } from './shader-canvas.ts';

const layer = () => {
  const element = document.createElement('div');
  element.style.cssText = 'position: absolute; inset: 0';
  return element;
};

/** Ziarno leży nad rozmyciem, które inaczej by je zjadło. */
function grainTile(): string {
  const tile = Object.assign(document.createElement('canvas'), { width: 160, height: 160 });
  const grain = new ImageData(tile.width, tile.height);
  for (let at = 0; at < grain.data.length; at += 4) {
    // Red, green and blue share one value, so a pixel is pure black or pure white and only its
    // alpha varies.
    grain.data.fill(Math.random() < 0.5 ? 0 : 255, at, at + 3);
    grain.data[at + 3] = Math.random() * 255;
  }
  tile.getContext('2d')?.putImageData(grain, 0, 0);
  return `url(${tile.toDataURL()})`;
}

/** `<fluid-bg preset="mist" blur="20" dim="0.35">` wypełnia rodzica; każdy atrybut działa w biegu. */
class FluidBackground extends HTMLElement {
  static observedAttributes = ['hash', 'preset', 'blur', 'dim', 'dim-color'];
  private picture: ShaderCanvas | undefined;
  private readonly grain = layer();
  private readonly dim = layer();

  connectedCallback() {
    // Read only on connecting, since this attribute is not observed; toggling it later has no
    // effect until the element is attached again.
    const position = this.hasAttribute('fixed') ? 'fixed' : 'absolute';
    Object.assign(this.style, { position, inset: '0', overflow: 'hidden', pointerEvents: 'none' });
    this.grain.style.backgroundImage = grainTile();
    this.picture = createShaderCanvas(this.scene());
    this.replaceChildren(this.picture.canvas, this.grain, this.dim);
    this.attributeChangedCallback();
  }

  disconnectedCallback() {
    this.picture?.stop();
    this.picture = undefined;
  }

  attributeChangedCallback() {
    // Attributes written in markup are reported before the element is connected, when no picture
    // exists yet. That is why connectedCallback calls this method itself at the end.
    if (!this.picture) return;
    this.picture.show(this.scene());
    const blur = this.amount('blur') / 2;
    // Płótno wystaje poza brzegi, bo rozmyty skraj prześwituje.
    const side = `calc(100% + ${4 * blur}px)`;
    const filter = blur ? `blur(${blur}px)` : '';
    // A blur attribute of 20 gives a 10px filter on a canvas that starts 20px outside the edges
    // and is 40px larger in both directions.
    Object.assign(this.picture.canvas.style, { inset: `${-2 * blur}px`, width: side, height: side, filter });
    this.grain.style.opacity = String(this.number(AT.grain));
    this.dim.style.background = this.getAttribute('dim-color') ?? '#000000';
    this.dim.style.opacity = String(this.amount('dim'));
  }

  private amount(name: string): number {
    return Math.max(0, Number(this.getAttribute(name)) || 0);
  }

  /** Czego w ciągu brakuje albo nie da się odczytać, to daje preset. */
  private number(place: number): number {
    const given = parseHashNumbers(this.getAttribute('hash') ?? '')[place];
    return (Number.isFinite(given) ? given : presetNumbers(this.getAttribute('preset') ?? '')[place]) ?? 0;
  }

  private scene(): Scene {
    const colors = COLOR_FIELDS.map((_, place) => fluidIntToHex(this.number(AT.colors + place)));
    // Blur hides detail, so fewer rows are rendered: blur 0 allows 900, blur 20 gives 900 / 3 =
    // 300, and from 27.5 upwards the floor of 240 applies.
    return {
      source: fluidSource(Math.round(this.number(AT.field))),
      uniforms: {
        zoom: Math.max(0.1, this.number(AT.zoom)),
        warp: this.number(AT.warp),
        seed: this.number(AT.seed),
        ...Object.fromEntries(colors.map((color, place) => [COLOR_FIELDS[place], rgb(color)])),
      },
      speed: this.number(AT.speed) * 2.5,
      fps: 30,
      tallest: Math.max(240, 900 / (1 + this.amount('blur') / 10)),
      still: `radial-gradient(120% 120% at 25% 0%, ${[...colors].reverse().join(', ')})`,
    };
  }
}

customElements.define('fluid-bg', FluidBackground);
