import { io } from 'socket.io-client';

/** Telefony jednego procesu: dołączają, odpowiadają w losowej chwili tej sekundy i czekają na wynik. */
export function runPhones() {
  process.once('message', ({ url, group, count }: { url: string; group: number; count: number }) => {
    let round = -1;
    let joined = 0;
    let holding = 0;
    let answeredAt = 0;
    let lost = 0;

    function join(number: number) {
      const socket = io(url, {
        transports: ['websocket'],
        forceNew: true,
        extraHeaders: { Host: 'gosc.test' },
      });
      let answered = -1;
      let held = -1;
      socket.on('connect', () => socket.emit('register_player', `Gość ${group}-${number}`));
      socket.on('disconnect', () => lost++);
      socket.once('player_score_update', () => {
        joined++;
        if (joined === count) process.send?.({ joined });
      });
      socket.on('update_state', ({ type, activeQuestionIndex: index }) => {
        if (type === 'GAME' && index !== answered) {
          if (index !== round) [round, holding, answeredAt] = [index, 0, 0];
          answered = index;
          setTimeout(() => {
            answeredAt = Date.now();
            socket.emit('send_answer', { index: number % 4, team: null });
          }, Math.random() * 1000);
        }
        if (type === 'GAME_STATS' && index === answered && held !== index) {
          held = index;
          holding++;
          if (holding < count) return;
          process.send?.({ answeredAt, heldAt: Date.now(), lost });
          lost = 0;
        }
      });
    }
    for (let number = 0; number < count; number++) join(number);
  });
}
