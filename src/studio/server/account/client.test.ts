/*
 * Drives the account client, the Google login and the AI jobs against a scripted local HTTP site,
 * so real requests, timeouts and files take part. Each test queues replies in site.script, or
 * holds one back with site.hold, and then checks the result together with what the site heard. A
 * fresh site, folder and client are built before each test, so no login leaks from one to the
 * next.
 */
import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startScripted } from '../../../../test/studio.ts';
import { runGenerateImage } from '../ai/image-route.ts';
import { createAiJobs } from '../ai/jobs.ts';
import { jsonRequest } from '../json-request.ts';
import { createModelService } from '../local/model-service.ts';
import { type AccountClient, createAccountClient } from './client.ts';
import { createGoogleLogin } from './google.ts';

/**
 * 64 hexadecimal characters; JOB below has 32.
 */
const TOKEN = 'ab'.repeat(32);
const JOB = 'c'.repeat(32);
const SIGNED_IN = { deviceToken: TOKEN, email: 'a@b.pl', tokens: '7' };

let site: Awaited<ReturnType<typeof startScripted>>;
let client: AccountClient;
let folder: string;
/**
 * The requestJson closure reads this at request time, so a test can shorten the timeout after the
 * client has been built.
 */
let timeout: number | undefined;

beforeEach(async () => {
  site = await startScripted();
  folder = mkdtempSync(join(tmpdir(), 'tramvela-konto-'));
  timeout = undefined;
  client = createAccountClient({
    HOST: site.url,
    folder,
    version: '1.2.3',
    requestJson: (method, path, options) => jsonRequest(method, site.url + path, { ...options, timeout }),
  });
});
afterEach(() => {
  // Undoes setSystemTime; otherwise the shifted clock would reach the tests that follow.
  vi.useRealTimers();
  site.close();
  rmSync(folder, { recursive: true });
});

const signIn = () => client.signIn(TOKEN, SIGNED_IN);

test('logowanie zostawia token tylko właścicielowi, a hasła i dawnego klucza nigdzie', async () => {
  const path = join(folder, 'quiz-account.json');
  // The file exists beforehand with wider permissions and stale fields, so the test also proves
  // that saving narrows the mode to 0600 and drops the old values.
  writeFileSync(path, '{"installId":"zły","geminiKey":"klucz"}', { mode: 0o644 });
  // The first reply has status 200 but no token, which login must report as 401 with the site's
  // message.
  site.script.push([200, { message: 'Złe hasło' }], [200, { ...SIGNED_IN, accountCreated: true }]);
  expect(await client.login('a@b.pl', 'x')).toEqual({ ok: false, status: 401, error: 'Złe hasło' });
  // The spaces around the e-mail are trimmed before sending, and the tokens given as the string
  // '7' come back as the number 7.
  expect(await client.login(' a@b.pl ', 'tajne')).toMatchObject({ created: true, account: { tokens: 7 } });
  const { installId } = client.view();
  expect(site.heard[1]?.body).toMatchObject({
    email: 'a@b.pl',
    installId,
    version: '1.2.3',
    ensureAccount: true,
  });
  expect(readFileSync(path, 'utf8')).not.toMatch(/tajne|klucz|zły/);
  expect(statSync(path).mode & 0o777).toBe(0o600);
});

// The two cases straddle the limit for a remembered status. At 71 hours it still counts and the
// view is marked offline; at 73 the balance and e-mail are blanked, yet the login stays because
// the token is kept.
test.each([
  [71, { ok: true, account: { loggedIn: true, tokens: 7, offline: true } }],
  [73, { ok: false, account: { loggedIn: true, tokens: 0, email: '' } }],
])('bez strony, %i godzin po ostatnim stanie', async (hours, result) => {
  signIn();
  // With the site closed the request rejects, which the client turns into its no-reply branch.
  site.close();
  vi.setSystemTime(Date.now() + hours * 3_600_000);
  expect(await client.refresh()).toMatchObject(result);
});

test('strona wylogowuje odpowiedzią 401', async () => {
  // The same installId has to survive the forced sign-out.
  const { installId } = signIn();
  site.script.push([401, {}]);
  expect(await client.refresh()).toMatchObject({ ok: false, account: { loggedIn: false, installId } });
  expect(site.heard[0]?.authorization).toBe(`Bearer ${TOKEN}`);
});

test.each([
  ['nie cofa wylogowania', 200, () => client.signOut(), false],
  ['nie cofa nowego logowania', 401, signIn, true],
])('spóźniona odpowiedź %s', async (_name, status, meanwhile, loggedIn) => {
  signIn();
  // Holding the reply lets meanwhile() change the login between the request and its answer. The
  // late 200 must not restore the old session, and the late 401 must not end the new one.
  const give = site.hold();
  const refreshing = client.refresh();
  meanwhile();
  give([status, SIGNED_IN]);
  await refreshing;
  expect(client.view().loggedIn).toBe(loggedIn);
});

// A 200 without a deleted flag counts as a refusal too, hence 502 in the first row.
test.each([
  [200, {}, 502, 'Nie udało się usunąć konta'],
  [404, {}, 502, 'wtyczka konta 1.9.43'],
  [401, {}, 401, 'Sesja w programie wygasła'],
  [400, { message: 'Inny e-mail' }, 400, 'Inny e-mail'],
])('usunięcie odrzucone przez %i zostawia logowanie', async (given, body, status, error) => {
  signIn();
  site.script.push([given, body]);
  expect(await client.deleteAccount('a@b.pl')).toMatchObject({
    status,
    error: expect.stringContaining(error),
  });
  expect(client.view().loggedIn).toBe(true);
});

test('Google: 410 kończy czekanie dopiero wtedy, gdy strona znała już logowanie', async () => {
  const { googleStart, googlePoll, googleCancel } = createGoogleLogin(client);
  // Two logins are opened before any poll, so writing the second must keep the first.
  const [first, second] = [googleStart().state, googleStart().state];
  // Replies in order: a 410 before the site knew the login reads as pending; a real pending marks
  // it seen; the next 410 is final; the entry still exists, so the fourth poll can sign in, and
  // the last reply feeds the refresh inside that poll, giving 9 tokens.
  site.script.push([410, {}], [200, { pending: true }], [410, {}], [200, SIGNED_IN], [200, { tokens: 9 }]);
  expect(await googlePoll(first)).toEqual({ ok: true, pending: true });
  expect(await googlePoll(first)).toEqual({ ok: true, pending: true });
  expect(await googlePoll(first)).toMatchObject({ error: expect.stringContaining('nie doszło do skutku') });
  expect(await googlePoll(first)).toMatchObject({ account: { loggedIn: true, tokens: 9 } });
  googleCancel(second);
  // The cancellation is reported once and removes the entry, so the next poll finds nothing.
  // Neither poll asks the site.
  expect(await googlePoll(second)).toMatchObject({ cancelled: true });
  expect(await googlePoll(second)).toMatchObject({ error: expect.stringContaining('wygasło') });
});

// The second row has status 200 but an upper-case job id, which is not accepted. In the 409 row
// the 7 tokens come from the status saved at sign-in.
test.each([
  [200, { jobId: JOB, tokens: 5 }, { ok: true, account: { tokens: 5 } }],
  [200, { jobId: JOB.toUpperCase() }, { ok: false, error: 'Nie udało się otworzyć zlecenia AI.' }],
  [401, {}, { needLogin: true }],
  [409, {}, { needTokens: true, account: { tokens: 7 } }],
])('otwarcie zlecenia: %i %j', async (status, body, result) => {
  signIn();
  site.script.push([status, body]);
  expect(await createAiJobs(client).openAiJob(2)).toMatchObject(result);
});

test('zawieszona strona nie trzyma żądania bez końca', async () => {
  signIn();
  site.hold();
  timeout = 30;
  await expect(createAiJobs(client).postAi('x', JOB)).rejects.toThrow('Model nie odpowiedział w czasie.');
});

test('obrazek: sam tekst daje następną próbę, wygasłe zlecenie żadnej', async () => {
  signIn();
  const draw = () =>
    runGenerateImage(createAiJobs(client), { question: 'Kot', hint: '', type: '', field: '' }, JOB);
  const reply = (part: object) => [200, { candidates: [{ content: { parts: [part] } }] }] as const;
  // The first drawing uses three replies: text only, a 500, then the image. The second stops at
  // its 410, which makes four requests in total.
  site.script.push(reply({ text: 'nie' }), [500, {}], reply({ inline_data: { data: 'AQID' } }), [410, {}]);
  expect(await draw()).toMatchObject({ model: 'gemini-2.5-flash-image', buffer: Buffer.of(1, 2, 3) });
  await expect(draw()).rejects.toThrow('Zlecenie AI wygasło');
  expect(site.heard).toHaveLength(4);
});

test('obrazek: usługa gospodarza, która milczy, jest pytana raz', async () => {
  signIn();
  site.hold();
  const { draw } = createModelService({ TRAMVELA_AI_IMAGE_URL: site.url });
  // Replaces only the transport: each request goes to the image service with a 30 ms limit. One
  // heard request proves that a timeout is not retried.
  const jobs = createAiJobs({ ...client, requestJson: () => draw({}, { timeout: 30 }) });
  const drawing = runGenerateImage(jobs, { question: 'Kot', hint: '', type: '', field: '' }, JOB);
  await expect(drawing).rejects.toThrow('Generowanie obrazka przekroczyło czas.');
  expect(site.heard).toHaveLength(1);
});
