declare module './events.ts' {
  interface ServerToPage {
    /** `away`: tego gościa nie ma teraz przy grze, więc strona pyta, czy to on. */
    nick_taken: (taken: { nick: string; away?: boolean }) => void;
  }
}

export {};
