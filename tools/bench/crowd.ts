/**
 * Pełna sala na jednym laptopie: 500 telefonów odpowiada w ciągu sekundy, pytanie za pytaniem.
 * Obok to samo na gołym `socket.io`, które wysyła wiadomości tej samej wielkości, ale nic nie liczy.
 */
import { type Hall, openHall } from './hall.ts';
import { heard, median, start } from './processes.ts';
import type { Load } from './servers.ts';

const PHONES = 500;
/** Każdy telefon ma własny procesor; tu muszą się podzielić. */
const PROCESSES = 5;
/**
 * At least three rounds are needed, because memory after the third question is one of the figures.
 */
const ROUNDS = 12;
const QUIET_MS = 250;

/**
 * Times reported by one process of phones. They are compared between processes, so they must come
 * from the same clock.
 */
interface Round {
  answeredAt: number;
  heldAt: number;
}

export async function compareCrowds() {
  const program = await party(await openHall());
  // Runs second because it needs the last state recorded from the program, which makes its
  // messages the same size.
  const bare = await party(await openHall('bare', { state: program.state }));
  const size = Math.round(JSON.stringify(program.state).length / 1024);
  console.log(`\n${PHONES} telefonów, ${ROUNDS} pytań, stan ${size} kB, dwa panele\n`);
  console.table(sideBySide(program.figures, bare.figures));
}

function sideBySide(program: Record<string, number>, bare: Record<string, number>) {
  return Object.fromEntries(
    Object.entries(program).map(([figure, value]) => {
      const other = bare[figure] ?? 0;
      // A ratio of 300 to 120 gives 2.5. If the bare server has zero or no such figure, the cell
      // stays empty instead of dividing by zero.
      const times = other ? Number((value / other).toFixed(2)) : '';
      return [figure, { 'Tramvela Quiz': value, 'goły socket.io': other, razy: times }];
    }),
  );
}

/**
 * Both servers go through the same steps, so their figures can be set side by side. The state is
 * kept from the last `update_state` the host received.
 */
async function party(hall: Hall) {
  const { url, host } = hall;
  await hall.openPanel();
  let state = {};
  host.on('update_state', (next: object) => {
    state = next;
  });

  // Taken with the panel already open but before any phone, so the later difference in memory
  // belongs to the guests and the game.
  const empty = await hall.load();
  const begun = Date.now();
  // Five processes with 100 phones each; `group` tells them apart.
  const phones = Array.from({ length: PROCESSES }, (_, group) =>
    start('phones', { url, group, count: PHONES / PROCESSES }),
  );
  await Promise.all(phones.map((group) => heard(group)));
  const joined = Date.now() - begun;
  const joining = await hall.load();

  const delays: number[] = [];
  const loads: Load[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    // Listening starts before the question is sent, so a quick group cannot report unheard.
    const ended = phones.map((group) => heard<Round>(group));
    host.emit('admin_start_question', round);
    const groups = await Promise.all(ended);
    const lastAnswer = Math.max(...groups.map(({ answeredAt }) => answeredAt));
    // Measured from the last answer in the whole hall to the last process holding the state, less
    // the quiet period. An answer at 10,000 and a hold at 10,330 give 80 ms.
    delays.push(Math.max(...groups.map(({ heldAt }) => heldAt)) - lastAnswer - QUIET_MS);
    loads.push(await hall.load());
  }
  // Index 2 is the load after the third question. Comparing it with the last one separates warming
  // up from steady growth.
  const [warm, last] = [loads[2], loads.at(-1)];
  for (const group of phones) group.kill();
  hall.close();
  return {
    state,
    figures: {
      'wszyscy dołączyli (ms)': joined,
      'pętla stała przy dołączaniu (ms)': Math.round(joining.stallMs),
      'stan u wszystkich: mediana (ms)': Math.round(median(delays)),
      'stan u wszystkich: najgorzej (ms)': Math.round(Math.max(...delays)),
      'pętla stała w pytaniach (ms)': Math.round(Math.max(...loads.map(({ stallMs }) => stallMs))),
      'pamięć bez gości (MB)': Math.round(empty.heapMb),
      'pamięć po 3 pytaniach (MB)': Math.round(warm?.heapMb ?? 0),
      'pamięć na koniec (MB)': Math.round(last?.heapMb ?? 0),
      'pamięć na gościa (kB)': Math.round((((last?.heapMb ?? 0) - empty.heapMb) * 1024) / PHONES),
    },
  };
}
