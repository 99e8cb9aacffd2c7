import { GUEST_NAME, memory } from '../../ui/web/memory.ts';

const QUIZ = 'venTorix_nick';
const MILIONERZY = 'milm_name';

const COPY_MS = 3000;
const LONGEST = 18;

/** Jedno imię gościa na wszystkie gry: wpisuje je raz. */
export function createGuestName(framedPage: () => Document | null) {
  const field = () => framedPage()?.getElementById('name') as HTMLInputElement | null | undefined;

  function remember() {
    const typed = field()?.value?.trim() ?? '';
    const name = typed.length > 1 ? typed : memory.read(QUIZ) || memory.read(MILIONERZY);
    if (name) memory.write(GUEST_NAME, name.slice(0, LONGEST));
  }

  /** Gra, która dopiero się wczyta, ma już znać imię; `true`, gdy właśnie je dostała. */
  function prime(url: string): boolean {
    remember();
    // Quiz wpuściłby go pod samym początkiem imienia; tak dokończy je tam w polu.
    if (field() && framedPage()?.activeElement === field()) return false;
    const name = memory.read(GUEST_NAME);
    const key = url.startsWith('/vote.html') ? QUIZ : url.startsWith('/milionerzy/') ? MILIONERZY : '';
    if (!key || !name || memory.read(key)) return false;
    memory.write(key, name);
    return true;
  }

  /** Gościowi zostaje dotknąć „Dołącz”. */
  function offer() {
    const name = memory.read(GUEST_NAME);
    const empty = field();
    if (name && empty?.value === '') empty.value = name;
  }

  setInterval(remember, COPY_MS);
  return { prime, offer };
}
