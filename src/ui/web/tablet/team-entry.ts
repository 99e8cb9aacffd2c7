import type { TemplateResult } from 'lit';
import type { TeamEntry } from '../../../core/common/teams.ts';
import { GUEST_NAME, memory } from '../memory.ts';
import type { Tap, TapOptions } from '../tap.ts';
import { type TeamForm, teamForm, teamNameField } from './team-tablet.ts';

export interface TeamEntryOptions extends Pick<TeamForm, 'hint' | 'placeholder'> {
  title: string;
  /** Pod tym wpisem tablet pamięta nazwę swojej drużyny. */
  memoryKey: string;
  createJoin(options: TapOptions): Tap<TeamEntry>;
  redraw(): void;
}

/** Formularz, którym stolik dołącza do gry, a potem zmienia swoją nazwę. */
export function createTeamEntry({
  title,
  hint,
  placeholder,
  memoryKey,
  createJoin,
  redraw,
}: TeamEntryOptions) {
  let open = false;
  let error = '';
  const joining = createJoin({ redraw, late: '', answered });

  function answered(counted: boolean) {
    if (!counted) return;
    joining.drop();
    show(false);
  }

  function show(next: boolean) {
    open = next;
    error = '';
    redraw();
    if (next) teamNameField()?.focus();
  }

  function send(name: string) {
    error = name ? '' : 'Wpisz nazwę drużyny';
    if (name) {
      for (const key of [memoryKey, GUEST_NAME]) memory.write(key, name);
      joining.tap({ name });
    }
    redraw();
  }

  return {
    get open() {
      return open;
    },
    show,
    /** Drużyna mówi, że to ona grała pod tą nazwą. */
    claim: (name: string) => joining.tap({ name, isBack: true }),
    follow: joining.follow,
    refuse(text: string) {
      joining.drop();
      error = text;
      redraw();
    },
    view: (team: { name: string } | null | undefined, canLeave: boolean): TemplateResult =>
      teamForm({
        title: team ? 'Zmień nazwę drużyny' : title,
        hint,
        placeholder,
        name: team?.name ?? (memory.read(memoryKey) || memory.read(GUEST_NAME)),
        button: joining.value ? 'Zapisuję…' : team ? 'Zapisz' : 'Gramy!',
        error,
        send,
        back: canLeave ? () => show(false) : undefined,
      }),
  };
}
