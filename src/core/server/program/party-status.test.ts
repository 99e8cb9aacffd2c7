/*
 * Plays several games over sockets in one running party and asks after each stage whether ending
 * the program now would still cost someone something. The stages share one server, so the TV mode
 * and unfinished games carry over from one to the next, and their order matters. All the answers
 * come from `isOn`.
 */
import { expect, test } from 'vitest';
import { caughtUp, startQuizParty } from '../../../../test/quiz-party.ts';
import { next } from '../../../../test/server.ts';

test('koniec programu pyta, dopóki ktoś coś straci, a po skończonej grze już nie', async () => {
  const { server, host, play, open, phone } = await startQuizParty();
  // Socket events are sent without waiting for an effect, so `caughtUp` first lets the server work
  // through them. Otherwise the HTTP question could overtake them.
  async function isOn() {
    await caughtUp(host);
    const reply = await fetch(`${server.url}/api/party-status`);
    return ((await reply.json()) as { on: boolean }).on;
  }
  const hub = await server.guest({ page: '/gra.html', reads: ['guest_app'] });
  // Waits for the reply, so the guest is surely in the hub before the first question about the
  // status.
  await next(hub.emit('guest_hub_join'), 'guest_app');
  host.emit('screen_switch', { mode: 'guest-photos' }).emit('screen_switch', { mode: 'prezentacja' });
  expect(await isOn(), 'goście wysyłają zdjęcia').toBe(true);
  await play('Wesele', { questions: [{ type: 'QUIZ', question: 'Tańczymy?', answers: ['Tak', 'Nie'] }] });
  host.emit('screen_switch', { mode: 'quiz' });

  // Both ways of closing a quiz must turn the status off. The podium alone does not, even though
  // the only player added in this round has already left.
  for (const end of ['admin_show_thanks', 'admin_end_game_session'] as const) {
    await open(0);
    await (await phone('Basia')).leaves();
    host.emit('admin_show_podium');
    expect(await isOn(), end).toBe(true);
    host.emit(end);
    // Asked repeatedly, because the closing may take effect a moment after its event; the message
    // tells which variant failed.
    await expect.poll(isOn, { message: end }).toBe(false);
  }
  await open(0);
  host.emit('admin_show_podium').emit('screen_switch', { mode: 'prezentacja' });
  expect(await isOn(), 'po podium bywa dogrywka').toBe(true);
  host.emit('screen_switch', { mode: 'quiz' });
  await open(0);
  // Ending the party for guests closes the quiz even with a question open.
  host.emit('admin_join').emit('guest_party_end', { on: true });
  expect(await isOn()).toBe(false);

  host.emit('register_familiada', { role: 'admin' }).emit('screen_switch', { mode: 'familiada' });
  // In this game the status turns on with a chosen question and goes off with the final screen.
  host.emit('select_question', 0);
  expect(await isOn()).toBe(true);
  host.emit('show_final');
  expect(await isOn()).toBe(false);

  host.emit('screen_switch', { mode: 'milionerzy' }).emit('register_milionerzy', { role: 'admin' });
  host.emit('milionerzy_load', { filename: 'milionerzy-demo.json' }).emit('milionerzy_start', {});
  // The same event that closed the quiz does not end this game while the TV is showing it; the
  // contestant has to walk away.
  host.emit('guest_party_end', { on: true });
  expect(await isOn(), 'zawodnik gra dalej przy wygaszonych tabletach').toBe(true);
  host.emit('milionerzy_walk_away', {});
  expect(await isOn()).toBe(false);
  host.emit('screen_switch', { mode: 'prezentacja' }).emit('screen_switch', { mode: 'milionerzy' });
  host.emit('milionerzy_start', {}).emit('screen_switch', { mode: 'prezentacja' });
  expect(await isOn(), 'zawodnik czeka, aż telewizor do niego wróci').toBe(true);
  // Here the TV shows the presentation, so the waiting contestant no longer counts after the party
  // ends, unlike in the case above.
  host.emit('guest_party_end', { on: true });
  expect(await isOn(), 'zapomniany zawodnik po „Końcu duvadoy”').toBe(false);
  host.emit('milionerzy_walk_away', {});
  expect(await isOn()).toBe(false);

  // The points outlast both the end of the question and the switch of the TV to another mode. Only
  // the final of this game releases them.
  host.emit('party_run_golden_question', 0).emit('party_adjust_score', { team: 'red', delta: 5 });
  host.emit('party_end_question').emit('screen_switch', { mode: 'prezentacja' });
  expect(await isOn(), 'Party czeka z punktami').toBe(true);
  host.emit('screen_switch', { mode: 'party' }).emit('party_show_final');
  expect(await isOn()).toBe(false);
});
