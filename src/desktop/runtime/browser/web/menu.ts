import type { MenuNode } from '../common/window-calls.ts';
import { shownShortcut } from './shortcut.ts';

type Choose = (id: number) => void;

const BAR_HEIGHT = 30;

const STYLE = `
  :host { all: initial; }
  * { box-sizing: border-box; }
  nav, .list { font: 500 13px/1.3 Lexend, system-ui, sans-serif; color: #fff7e8; cursor: default; user-select: none; }
  nav { position: fixed; inset: 0 0 auto; z-index: 1; display: flex; height: ${BAR_HEIGHT}px; padding: 0 6px; background: #1c1434; border-bottom: 1px solid #3b2e66; }
  button { all: unset; box-sizing: border-box; position: relative; display: flex; align-items: center; white-space: nowrap; }
  nav > button { padding: 0 10px; border-radius: 5px; margin: 3px 0; color: #d9cfef; }
  nav > button:hover, nav > button[aria-expanded="true"] { background: #3b2e66; color: #fff7e8; }
  .list { position: fixed; z-index: 2; min-width: 210px; max-height: 94vh; overflow-y: auto; padding: 5px; border: 1px solid #4a3b7d; border-radius: 9px; background: #271d47; box-shadow: 0 12px 36px #0009; }
  .list button { width: 100%; padding: 6px 12px 6px 28px; border-radius: 5px; }
  .list button:hover, .list button:focus, .list button[aria-expanded="true"] { background: #ffc53d; color: #120d22; }
  .list button[aria-checked="true"]::before { content: "✓"; position: absolute; left: 10px; }
  .list small { margin-left: auto; padding-left: 28px; font-size: 12px; opacity: .7; }
  hr { margin: 5px 8px; border: 0; border-top: 1px solid #3b2e66; }
`;

/** Przeglądarka nie pokaże menu programu, więc okno rysuje je samo, poza zasięgiem stylów strony. */
function openLayer(name: string, parent: Element = document.documentElement): ShadowRoot {
  document.querySelector(name)?.remove();
  const host = document.createElement(name);
  host.style.cssText = 'position:fixed;inset:0 auto auto 0;z-index:2147483647';
  const layer = host.attachShadow({ mode: 'open' });
  const style = document.createElement('style');
  style.textContent = STYLE;
  layer.append(style);
  parent.append(host);
  return layer;
}

/** Kliknięcie w menu nie zabiera stronie kursora ani zaznaczenia: „Kopiuj" ma co kopiować. */
const keepFocus = (event: Event) => event.preventDefault();

export function drawMenuBar(menus: MenuNode[] | null, choose: Choose) {
  if (document.readyState === 'loading') {
    addEventListener('DOMContentLoaded', () => drawMenuBar(menus, choose), { once: true });
    return;
  }
  document.querySelector('tramvela-menu-bar')?.remove();
  document.documentElement.style.paddingTop = menus ? `${BAR_HEIGHT}px` : '';
  if (!menus) return;
  const bar = document.createElement('nav');
  bar.addEventListener('mousedown', keepFocus);
  for (const menu of menus) {
    const button = document.createElement('button');
    button.textContent = menu.label ?? '';
    const open = () => {
      const { left, bottom } = button.getBoundingClientRect();
      openPopup(menu.children ?? [], { x: left, y: bottom + 3 }, choose, () => mark(null));
      mark(button);
    };
    const mark = (opened: Element | null) => {
      for (const item of bar.children) item.setAttribute('aria-expanded', String(item === opened));
    };
    button.addEventListener('click', () => (isPopupOpen() ? closePopup() : open()));
    button.addEventListener(
      'mouseenter',
      () => isPopupOpen() && bar.querySelector('[aria-expanded="true"]') && open(),
    );
    bar.append(button);
  }
  openLayer('tramvela-menu-bar').append(bar);
}

const isPopupOpen = () => Boolean(document.querySelector('tramvela-menu'));
let closePopup = () => {};

export function openPopup(
  nodes: MenuNode[],
  at: { x: number; y: number },
  choose: Choose,
  closed = () => {},
) {
  closePopup();
  // Poza otwartym okienkiem strony nic nie da się kliknąć.
  const layer = openLayer('tramvela-menu', [...document.querySelectorAll('dialog:modal')].pop());
  const outside = (event: Event) => {
    if (event instanceof KeyboardEvent && event.key !== 'Escape') return;
    if (!event.composedPath().includes(layer.host)) closePopup();
  };
  const signals = ['mousedown', 'keydown', 'blur', 'resize'];
  for (const signal of signals) addEventListener(signal, outside, true);
  closePopup = () => {
    closePopup = () => {};
    for (const signal of signals) removeEventListener(signal, outside, true);
    layer.host.remove();
    closed();
  };
  layer.append(drawList(nodes, at, layer, choose));
  keepInside(layer.lastElementChild as HTMLElement, at);
}

function drawList(
  nodes: MenuNode[],
  at: { x: number; y: number },
  layer: ShadowRoot,
  choose: Choose,
): HTMLElement {
  const list = document.createElement('div');
  list.className = 'list';
  list.style.left = `${at.x}px`;
  list.style.top = `${at.y}px`;
  list.addEventListener('mousedown', keepFocus);
  let submenu: HTMLElement | null = null;
  for (const node of nodes) {
    if (!node.label) {
      list.append(document.createElement('hr'));
      continue;
    }
    const button = document.createElement('button');
    button.textContent = node.label;
    if (node.checked !== undefined) button.setAttribute('aria-checked', String(node.checked));
    const aside = document.createElement('small');
    aside.textContent = node.children ? '▸' : node.shortcut ? shownShortcut(node.shortcut) : '';
    button.append(aside);
    button.addEventListener('mouseenter', () => {
      submenu?.remove();
      submenu = null;
      for (const item of list.children) item.removeAttribute('aria-expanded');
      if (!node.children) return;
      button.setAttribute('aria-expanded', 'true');
      const { right, top } = button.getBoundingClientRect();
      submenu = drawList(node.children, { x: right + 2, y: top - 6 }, layer, choose);
      layer.append(submenu);
      keepInside(submenu, { x: right + 2, y: top - 6 });
    });
    const { id } = node;
    if (id !== undefined) {
      button.addEventListener('click', () => {
        closePopup();
        choose(id);
      });
    }
    list.append(button);
  }
  return list;
}

function keepInside(list: HTMLElement, { x, y }: { x: number; y: number }) {
  const { width, height } = list.getBoundingClientRect();
  list.style.left = `${Math.max(4, Math.min(x, innerWidth - width - 4))}px`;
  list.style.top = `${Math.max(4, Math.min(y, innerHeight - height - 4))}px`;
}
