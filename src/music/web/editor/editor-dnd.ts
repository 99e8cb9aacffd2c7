/** Przestawianie myszą i palcem oraz pliki przeciągnięte z dysku. Podaje tylko numery; dane zmienia strona. */

interface Items {
  /**
   * Selector for one row or tile. Matching elements are numbered by their order in the document,
   * and that number is what the callbacks receive.
   */
  item: string;
  /** Kafelki w siatce zamiast wierszy. */
  grid?: boolean;
}

interface Point {
  clientX: number;
  clientY: number;
}

/**
 * Each class that either function adds to an item must be listed here, because clearMarks removes
 * nothing else.
 */
const MARKS = ['dnd-over-before', 'dnd-over-after', 'dnd-over-tile', 'dnd-file-over'];
const EDGE_PX = 70;
const SCROLL_PX = 18;

const sortables = new WeakSet<Element>();
const dropTargets = new WeakSet<Element>();

/**
 * Picks the item whose rectangle lies closest to the pointer. An empty container gives undefined,
 * and on equal distance the earlier item wins because the sort is stable.
 */
function nearestItem(container: Element, selector: string, { clientX: x, clientY: y }: Point) {
  const items = [...container.querySelectorAll(selector)].map((element, index) => {
    const { left, right, top, bottom } = element.getBoundingClientRect();
    // Zero inside the rectangle. A pointer 30 px right of it and 40 px above it is hypot(30, 40) =
    // 50 away.
    const distance = Math.hypot(Math.max(left - x, 0, x - right), Math.max(top - y, 0, y - bottom));
    return { element, index, distance, isAfter: y > (top + bottom) / 2 };
  });
  return items.sort((a, b) => a.distance - b.distance)[0];
}

function clearMarks(container: Element) {
  for (const mark of MARKS)
    for (const item of container.querySelectorAll(`.${mark}`)) item.classList.remove(mark);
}

const rowMark = (isAfter: boolean) => (isAfter ? 'dnd-over-after' : 'dnd-over-before');

function floatingCopy(item: Element, press: Point) {
  const { left, top, width } = item.getBoundingClientRect();
  const ghost = document.body.appendChild(item.cloneNode(true) as HTMLElement);
  ghost.classList.add('dnd-ghost');
  Object.assign(ghost.style, { left: `${left}px`, top: `${top}px`, width: `${width}px` });
  return {
    follow({ clientX, clientY }: Point) {
      // Shifts the copy by the distance travelled since the press, so the grabbed spot stays under
      // the pointer.
      ghost.style.translate = `${clientX - press.clientX}px ${clientY - press.clientY}px`;
    },
    remove: () => ghost.remove(),
  };
}

function sortable(
  container: Element | undefined,
  { item, handle = item, grid, onMove }: Items & { handle?: string; onMove(from: number, to: number): void },
): void {
  // A repeated call for the same element is ignored, so listeners don't pile up, but the options
  // of the first call also stay in force.
  if (!container || sortables.has(container)) return;
  sortables.add(container);

  (container as HTMLElement).addEventListener('pointerdown', (press) => {
    const grip = (press.target as Element).closest(handle);
    const dragged = grip?.closest(item);
    // The class on the body blocks a second finger from starting another drag, in this or another
    // list.
    if (!grip || !dragged || press.button !== 0 || document.body.classList.contains('dnd-dragging')) return;
    press.preventDefault();
    const from = [...container.querySelectorAll(item)].indexOf(dragged);
    let to = from;
    const ghost = floatingCopy(dragged, press);
    // Passed whole as the listener options: its signal property lets one abort() detach all three
    // window listeners.
    const drag = new AbortController();

    const move = (pointer: PointerEvent) => {
      if (pointer.pointerId !== press.pointerId) return;
      ghost.follow(pointer);
      if (pointer.clientY < EDGE_PX) scrollBy(0, -SCROLL_PX);
      else if (pointer.clientY > innerHeight - EDGE_PX) scrollBy(0, SCROLL_PX);
      clearMarks(container);
      const near = nearestItem(container, item, pointer);
      if (!near) return;
      const place = near.index + Number(near.isAfter);
      // Rows count the target after the dragged one is taken out. With from = 1, the lower half of
      // row 3 gives place 4 and to = 3; its upper half gives place 3 and to = 2. A grid uses the
      // tile's own number.
      to = grid ? near.index : place - Number(place > from);
      if (near.element !== dragged)
        near.element.classList.add(grid ? 'dnd-over-tile' : rowMark(near.isAfter));
    };
    const release = ({ pointerId }: PointerEvent) => {
      if (pointerId !== press.pointerId) return;
      drag.abort();
      ghost.remove();
      dragged.classList.remove('dnd-src');
      document.body.classList.remove('dnd-dragging');
      clearMarks(container);
      if (to !== from) onMove(from, to);
    };

    dragged.classList.add('dnd-src');
    document.body.classList.add('dnd-dragging');
    grip.setPointerCapture(press.pointerId);
    addEventListener('pointermove', move, drag);
    addEventListener('pointerup', release, drag);
    addEventListener('pointercancel', release, drag);
  });
}

/** `onDrop` dostaje numer kafelka albo miejsce między wierszami; −1, gdy pliki spadły obok. */
function fileDrop(
  container: Element | undefined,
  { item, grid, onDrop }: Items & { onDrop(data: DataTransfer, index: number): void },
): void {
  if (!container || dropTargets.has(container)) return;
  dropTargets.add(container);
  const area = container as HTMLElement;

  // Shared by dragover and drop. Drags without files are left to the browser. Cancelling dragover
  // is what permits a drop, and cancelling drop keeps the browser from opening the file.
  function aim(event: DragEvent) {
    if (!event.dataTransfer?.types.includes('Files')) return undefined;
    event.preventDefault();
    event.stopPropagation();
    clearMarks(area);
    const near = nearestItem(area, item, event);
    // A tile counts only with the pointer directly over it (distance 0), while rows accept the
    // nearest one from any distance.
    return { data: event.dataTransfer, near: grid && near?.distance !== 0 ? undefined : near };
  }

  area.addEventListener('dragover', (event) => {
    const near = aim(event)?.near;
    near?.element.classList.add(grid ? 'dnd-file-over' : rowMark(near.isAfter));
  });
  // Also fires when the pointer passes between children, so marks go only once it has really left
  // the area.
  area.addEventListener(
    'dragleave',
    ({ relatedTarget }) => area.contains(relatedTarget as Node) || clearMarks(area),
  );
  area.addEventListener('drop', (event) => {
    const { data, near } = aim(event) ?? {};
    // The lower half of row 2 gives 3, and tile 2 gives 2. A row list with no rows yet also gives
    // −1.
    if (data) onDrop(data, near ? near.index + Number(!grid && near.isAfter) : -1);
  });
}

/**
 * Changes the list in place. The inner splice runs first, so `to` refers to the shortened list, as
 * sortable reports it for rows: [a, b, c, d] with 0 → 2 becomes [b, c, a, d]. A `from` outside the
 * list changes nothing.
 */
function moveInArray<T>(list: T[], from: number, to: number): T[] {
  if (from >= 0 && from < list.length) list.splice(Math.max(0, to), 0, ...list.splice(from, 1));
  return list;
}

export const EditorDnd = { sortable, fileDrop, moveInArray };
