/*
 * Accepts error reports posted by pages and appends each as one JSON line to a log in the data
 * directory. The listed text fields are read with a length limit and passed through address
 * masking before the line is built.
 */
import { join } from 'node:path';
import { Router } from 'express';
import { readRecord, readText } from '../../common/read.ts';
import type { Core } from '../core.ts';
import { createGuestLog } from './guest-log.ts';
import { maskAddress } from './mask.ts';

/** Najdłuższe pola zgłoszenia; strona ucina je tak samo. */
const LONGEST = {
  clientTs: 40,
  page: 500,
  ua: 350,
  kind: 64,
  message: 4000,
  stack: 12_000,
  source: 500,
} as const;
const LONGEST_EXTRA = 4000;

/** Błędy skryptów z telefonów i ekranów, po jednym w wierszu pliku `client-diagnostics.jsonl`. */
export function clientDiagnosticsRoute({ places }: Pick<Core, 'places'>): Router {
  const write = createGuestLog(join(places.dataDir, 'client-diagnostics.jsonl'));

  return Router().post('/api/client-diagnostics', (req, res) => {
    const report = readRecord(req.body);
    if (!report) {
      res.status(400).json({ error: 'Brak zgłoszenia' });
      return;
    }
    // A field that cannot be read as text becomes an empty string, so each line has the same basic
    // keys.
    const fields = Object.entries(LONGEST).map(([name, longest]) => [
      name,
      maskAddress(readText(report[name], longest + 1) ?? ''),
    ]);
    // Measured as JSON and dropped whole when too long, since cut JSON could not be parsed.
    const extra = JSON.stringify(readRecord(report.extra));
    const line = JSON.stringify({
      ...Object.fromEntries(fields),
      ...(extra && extra.length <= LONGEST_EXTRA && { extra: report.extra }),
    });
    // The reply does not wait for the write, so 204 does not confirm a saved line.
    write(line).catch((error: Error) => console.warn('⚠️ client-diagnostics.jsonl:', error.message));
    res.status(204).end();
  });
}
