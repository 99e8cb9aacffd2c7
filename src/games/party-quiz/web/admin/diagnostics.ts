/*
 * Keeps a hidden log of the panel's traffic in the page. logged() listens for connection changes
 * and chosen events and returns a connection that also writes down what is sent. The rest of the
 * panel uses that returned object, so its sends pass through the log.
 */
import type { Connection } from '../../../../ui/web/connection.ts';

const KEPT_LINES = 120;

/** Dziennik jest schowany: czyta się go w narzędziach przeglądarki. */
const lines = Object.assign(document.createElement('ol'), { id: 'log', hidden: true });

export function log(kind: 'tx' | 'rx' | 'sys' | 'err', text: string) {
  const textContent = `[${new Date().toLocaleTimeString('pl-PL')}] ${text}`;
  lines.append(Object.assign(document.createElement('li'), { className: kind, textContent }));
  // One line comes in and at most one goes out: the 121st pushes out the oldest, so the list stays
  // at 120.
  if (lines.childElementCount > KEPT_LINES) lines.firstElementChild?.remove();
}

/** To samo połączenie, z dziennikiem. */
export function logged(connection: Connection): Connection {
  document.body.append(lines);
  connection.onConnect(() => log('sys', `połączono (${connection.id?.slice(0, 6)})`));
  connection.onLost((reason) => log('sys', `rozłączono: ${reason}`));
  connection.onFailed(() => log('err', 'connect_error'));
  connection.on('party_state', (party) =>
    log('rx', `party_state i=${party.currentIndex} awarded=${party.questionAwarded}`),
  );
  connection.on('screen_switch', ({ mode }) => log('rx', `screen_switch: ${mode}`));
  connection.on('party_button_flash', ({ team }) => log('rx', `party_button_flash: ${team}`));
  connection.on('party_editor_files_list', (files) => log('rx', `party_editor_files_list (${files.length})`));
  connection.on('party_editor_file_content', ({ filename }) =>
    log('rx', `party_editor_file_content: ${filename}`),
  );
  connection.on('party_run_error', ({ message }) => log('err', message));
  log('sys', 'panel załadowany');

  const send: Connection['send'] = (event, ...payload) => {
    const sent = connection.send(event, ...payload);
    // A refused send is logged as an error, and the result is handed back because callers such as
    // the gate depend on it.
    log(sent ? 'tx' : 'err', [event, ...payload.map((part) => JSON.stringify(part))].join(' '));
    return sent;
  };
  // The original connection becomes the prototype and only send is replaced, so the other members
  // are still reached through it.
  return Object.assign(Object.create(connection), { send });
}
