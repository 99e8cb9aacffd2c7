/** Na zajętym komputerze wszystko trwa dłużej, więc granica jest tylko na to, co już nie nadejdzie. */
export const PATIENCE = { timeout: 60_000 };
