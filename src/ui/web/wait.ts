/**
 * Resolves from a timer that callers cannot cancel; never rejects.
 */
export const wait = (ms: number): Promise<void> => new Promise((done) => setTimeout(done, ms));
