/*
 * Draws a caption whose words come from caption settings and whose look comes from lighting
 * channel levels. `setContent` and `applyDmx` merge partial changes into state held by the
 * instance and repaint only when something differs. `markup` picks the lit template for the
 * current effect, and `render` paints it inside a bounce layer and a motion layer. The owning
 * screen calls `tickBeat` per frame, which advances the motion and, except for the typewriter,
 * just rewrites opacity and transforms.
 */
import { html, render as paint } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import type { UnknownRecord } from '../../../core/common/read.ts';
import { NAPIS2_FONTS } from '../../../ui/common/napis2.ts';
import { NO_TEXT, patchText, wholeBetween } from '../../common/show/overlay-style.ts';
import {
  AT_REST,
  bounceIntervalFromChannel,
  bouncerScaleMax,
  colorFromChannel,
  EFFECT_BANDS,
  effectFromChannel,
  jitters,
  nextMotion,
  shadowFromChannel,
  sparkles,
  type TextEffect,
  textSize,
  typedText,
} from '../../common/show/text-effects.ts';
import './dmx-text.css';

const FONTS = NAPIS2_FONTS.map(({ name, family }) => ({ id: name.toLowerCase().replace(' ', '-'), family }));
const FIRST_STYLE = { dimmer: 0, effect: 0, effectIndex: 0, sizePct: 35, color: 0, shadow: 180, bouncer: 0 };
const SEPARATOR = '   ✦   ';

/**
 * At level 0 a pass takes 6 + 14 = 20.0 s, at 255 it takes 6.0 s. Lines are joined into one and
 * laid out twice, so a second copy follows the first.
 */
function scrolling(text: string, effect: number) {
  const line = text.split('\n').join(SEPARATOR);
  const seconds = (6 + (1 - effect / 255) * 14).toFixed(1);
  return html`<div class="viewport"><div class="track" style="animation-duration: ${seconds}s">${line + SEPARATOR + line}</div></div>`;
}

function letters(text: string, gapSeconds: number) {
  return text.split('\n').map((line, row) => {
    // Counts the letters of one line without its spaces, so delays stay even across words and
    // start again on the next line. With a gap of 0.09, "A B" gets 0.00 s and 0.09 s.
    let place = 0;
    const letter = (sign: string) =>
      sign === ' '
        ? sign
        : html`<span class="letter" style="animation-delay: ${(place++ * gapSeconds).toFixed(2)}s">${sign}</span>`;
    return [row ? '\n' : '', ...[...line].map(letter)];
  });
}

function glitter(text: string, effect: number) {
  const particles = sparkles(text, effect).map(
    ({ top, left, delay, duration, size, kind }) =>
      html`<i class=${kind ?? ''} style="top: ${top}%; left: ${left}%; width: ${size}px; --time: ${duration}s; animation-delay: ${delay}s"></i>`,
  );
  return html`<div class="glow">${text}<div class="particles">${particles}</div></div>`;
}

function markup(text: string, id: TextEffect, effect: number, typingMs: number) {
  if (id === 'scroll' || id === 'crawl') return scrolling(text, effect);
  if (id === 'wave' || id === 'ripple') return letters(text, id === 'wave' ? 0.09 : 0.14);
  if (id === 'sparkle') return glitter(text, effect);
  if (id !== 'typewriter') return text;
  // A letter takes 28 ms at level 0 and 68 ms at 255, so 680 ms at 255 asks for ten letters. Once
  // the whole text is out, the cursor goes.
  const typed = typedText(text, Math.floor(typingMs / (28 + (40 * effect) / 255)));
  return typed === text ? text : html`${typed}<span class="cursor">|</span>`;
}

export interface DmxTextOptions {
  wrapId?: string;
  innerId?: string;
  lockPosition?: 'center';
  maxSizePct?: number;
}

/** Napis sterowany poziomami kanałów. Uderzenia muzyki podaje mu co klatkę ekran, na którym stoi. */
function create({
  wrapId = 'dmx-text-wrap',
  innerId = 'dmx-text-inner',
  lockPosition,
  maxSizePct = 100,
}: DmxTextOptions = {}) {
  const wrap = document.getElementById(wrapId);
  const inner = document.getElementById(innerId);
  let content = NO_TEXT;
  let style = FIRST_STYLE;
  let id: TextEffect = 'static';
  let motion = AT_REST;
  let typingSince = performance.now();
  // Serves as the lit key: a new number makes lit discard the old nodes, so their CSS animations
  // begin again. Repainting with the same number keeps them running.
  let builds = 0;
  const bouncing = () => style.bouncer >= 8;

  function move() {
    // Levels up to 5 (5 / 255 = 0.0196) count as not raised and give full opacity, while 6 gives
    // 0.024.
    const dim = style.dimmer / 255;
    // Kanał, którego nikt nie podniósł, nie chowa napisu włączonego z telefonu.
    wrap?.style.setProperty('opacity', String(Math.min(1, (dim < 0.02 ? 1 : dim) * motion.flash)));
    const transform = (layer: string, value: string) =>
      inner?.querySelector<HTMLElement>(layer)?.style.setProperty('transform', value);
    // Bounce and jitter sit on separate nested elements, because both use `transform` and one
    // would overwrite the other.
    transform('.dmx-text-bounce', bouncing() && motion.zoom !== 1 ? `scale(${motion.zoom.toFixed(3)})` : '');
    transform(
      '.dmx-text-motion',
      jitters(id) ? `translate(${motion.x.toFixed(1)}px, ${motion.y.toFixed(1)}px)` : '',
    );
  }

  function render({ rebuild = false } = {}) {
    if (!wrap || !inner) return;
    const position = lockPosition ?? content.position;
    const scrolls = !lockPosition && (id === 'scroll' || id === 'crawl');
    wrap.className = `dmx-text text-${scrolls ? 'scroll' : position}`;
    wrap.hidden = !content.visible || !content.text.trim();
    if (wrap.hidden) return;
    if (rebuild) builds++;
    inner.className = `dmx-text-inner fx-${id}`;
    inner.style.setProperty('--dmx-text-color', colorFromChannel(style.color));
    Object.assign(inner.style, {
      fontFamily: FONTS[content.fontIndex]?.family,
      fontSize: textSize(style.sizePct, position),
      textShadow: id === 'flame' ? 'none' : shadowFromChannel(style.shadow),
    });
    const text = keyed(builds, markup(content.text, id, style.effect, performance.now() - typingSince));
    paint(html`<div class="dmx-text-bounce"><div class="dmx-text-motion">${text}</div></div>`, inner);
    move();
  }

  function setContent(data: UnknownRecord) {
    const next = patchText(content, data);
    // A caption resent unchanged must not restart the typing or the animations.
    if (JSON.stringify(next) === JSON.stringify(content)) return;
    content = next;
    typingSince = performance.now();
    render({ rebuild: true });
  }

  // Fields missing from the block keep their last value. A boolean `bounce` wins over the
  // `bouncer` level and becomes 128 or 0, against the threshold of 8. An index that finds a band
  // wins over the effect level. Colour, size and dimmer moves do not rebuild the markup, so
  // running animations go on.
  function applyDmx(block: UnknownRecord) {
    const level = (name: keyof typeof style) => wholeBetween(block[name] ?? style[name], 0, 255);
    const next = {
      dimmer: level('dimmer'),
      effect: level('effect'),
      effectIndex: typeof block.effectIndex === 'number' ? block.effectIndex : style.effectIndex,
      sizePct: typeof block.sizePct === 'number' ? wholeBetween(block.sizePct, 5, maxSizePct) : style.sizePct,
      color: level('color'),
      shadow: level('shadow'),
      bouncer: typeof block.bounce === 'boolean' ? 128 * Number(block.bounce) : level('bouncer'),
    };
    if (JSON.stringify(next) === JSON.stringify(style)) return;
    const rebuild = next.effect !== style.effect || next.effectIndex !== style.effectIndex;
    const nextId = EFFECT_BANDS[next.effectIndex]?.id ?? effectFromChannel(next.effect);
    if (nextId !== id) typingSince = performance.now();
    style = next;
    id = nextId;
    render({ rebuild });
  }

  function burstSparkles() {
    motion = { ...motion, burst: motion.burst - 0.08 };
    const particles = [...(inner?.querySelectorAll('.particles i') ?? [])];
    for (const particle of particles) particle.classList.remove('burst');
    // Level 90 gives 6 + 3 = 9 bursts, if there are that many particles. Steps of 13 from a start
    // set by the seed scatter them: with 30 particles and seed 1 they begin at 17, 0, 13. With no
    // particles the loop does not run.
    const count = Math.min(particles.length, 6 + Math.floor((10 * style.effect) / 255));
    for (let k = 0; k < count; k++)
      particles[(17 * motion.seed + 13 * k) % particles.length]?.classList.add('burst');
  }

  function tickBeat(isBeat: boolean, now: number) {
    motion = nextMotion(motion, { id, effect: style.effect, bouncing: bouncing(), isBeat, now });
    if (!wrap || wrap.hidden) return;
    if (id === 'sparkle' && motion.burst > 0) burstSparkles();
    // The typewriter needs a repaint per frame because its visible letters depend on elapsed time.
    if (id === 'typewriter') render();
    else move();
  }

  const needsBeatAudio = () => bouncing() || ['flash', 'beatzoom', 'sparkle'].includes(id);
  return { FONTS, EFFECT_BANDS, setContent, applyDmx, tickBeat, render, needsBeatAudio };
}

export const TramvelaDmxText = {
  create,
  FONTS,
  colorFromChannel,
  effectFromChannel,
  bounceIntervalFromChannel,
  bouncerScaleMax,
};
