/*
 * Drives a running Studio over HTTP and checks the account, the price of AI work, the set library
 * and who may read it. One studio with one data folder serves all but the test that needs a server
 * without a model, so the tests share state and their order matters: tokens spent in one are gone
 * in the next. The model is scripted: a test pushes the next reply to studio.model.script and
 * finds the requests in studio.model.heard. Results on disk are read straight from the data
 * folder, and rules about time are tested by moving the system clock.
 */
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import sharp from 'sharp';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { next, startTestServer } from '../../../test/server.ts';
import {
  AI_KEY,
  callApi,
  HOST_LOGIN,
  modelSays,
  startStudio,
  type TestStudio,
} from '../../../test/studio.ts';

// Each call to trash rejects, so a delete that succeeds below shows that the server copes without
// a system trash.
vi.mock('trash', () => ({ default: async () => Promise.reject(new Error('bez Kosza')) }));

let studio: TestStudio;
beforeAll(async () => {
  studio = await startStudio();
});
afterAll(() => studio.close());

const balance = async () => (await studio.call('account')).account.tokens;
const inData = (path: string) => join(studio.server.dataDir, path);
const stored = (path: string) => JSON.parse(readFileSync(inData(path), 'utf8'));
/**
 * Without an argument it sends a short text request; a FormData may be passed too, as the file
 * size test does.
 */
const ask = (body: object = { sourceText: 'Kartka' }) => studio.call('ai-import', body);

describe('konto na tym komputerze', () => {
  test('powstaje przy pierwszym logowaniu i nie trzyma hasła', async () => {
    // Has to come before the first login, while nobody is signed in yet.
    expect(await ask()).toMatchObject({ status: 401, needLogin: true });
    expect(await studio.call('account/login', HOST_LOGIN)).toMatchObject({
      created: true,
      account: { tokens: 200 },
    });
    expect((await studio.call('first-steps')).steps.at(-1)).toMatchObject({ id: 'account', done: true });
    // Searches the raw text of the files in konto, so the password would be found under any field
    // name.
    const files = readdirSync(inData('konto')).map((name) => readFileSync(inData(`konto/${name}`), 'utf8'));
    expect(files.join()).not.toContain(HOST_LOGIN.password);
  });

  test('osiem złych haseł zamyka e-mail na kwadrans', async () => {
    // The lock goes by e-mail, so this test uses an account of its own; locking HOST_LOGIN would
    // stop the tests that follow.
    const own = { email: 'tomek@wesele.test', password: 'właściwe hasło' };
    await studio.call('account/login', own);
    for (let attempt = 0; attempt < 8; attempt++) {
      expect((await studio.call('account/login', { ...own, password: 'złe' })).status).toBe(401);
    }
    // The ninth attempt has the right password and still gets 401, so it is the lock that refuses.
    // The leading space and the capitals show that another spelling of the same e-mail is locked
    // too.
    expect((await studio.call('account/login', { ...own, email: ' TOMEK@wesele.test' })).status).toBe(401);
    // Sixteen minutes is just past the quarter of an hour. The real clock comes back in finally,
    // so even a failed request does not leave later tests in shifted time.
    vi.setSystemTime(Date.now() + 16 * 60_000);
    expect(await studio.call('account/login', own).finally(vi.useRealTimers)).toMatchObject({
      created: false,
    });
  });

  test('gość nie widzi konta', async () => {
    // The forwarded address makes the request count as coming from another machine, which is what
    // makes it a guest here.
    const response = await fetch(`${studio.server.url}/api/account`, {
      headers: { 'X-Forwarded-For': '10.0.0.7' },
    });
    expect(response.status).toBe(403);
  });

  test('bez modelu mówi, co ustawić, zanim każe się logować', async () => {
    // The shared studio has a model, so this case needs a second server. It is closed before the
    // assertions, so a failed one does not leave it running.
    const bare = await startTestServer();
    const { missing } = await callApi(bare.url, 'ai-import/status');
    const reply = await callApi(bare.url, 'ai-import', { sourceText: 'Kartka' });
    await bare.close();
    expect(missing).toContain('TRAMVELA_AI_URL');
    expect(reply).toEqual({ status: 503, ok: false, error: missing });
  });
});

describe('AI', () => {
  // The lockout test signed in with another account, so the block returns to HOST_LOGIN before it
  // counts tokens.
  beforeAll(() => studio.call('account/login', HOST_LOGIN));

  // Three ways for a job to yield nothing: prose without JSON, a reply of three million
  // characters, and a key the service refuses. In the last one the service echoes the key, and the
  // exact comparison below shows that the message passed on does not contain it.
  test.each([
    [modelSays('Chętnie pomogę!'), 400, 'Model oddał tekst bez JSON.'],
    [modelSays('x'.repeat(3_000_000)), 400, 'Brak połączenia ze stroną.'],
    [
      [401, { error: `zły klucz ${AI_KEY}` }] as const,
      503,
      'Usługa AI nie przyjęła klucza (TRAMVELA_AI_KEY).',
    ],
  ])('za pracę bez wyniku tokeny wracają (%#)', async (reply, status, error) => {
    const before = await balance();
    studio.model.script.push(reply);
    expect(await ask()).toEqual({ status, ok: false, error });
    // The refund is polled for, since it need not have landed when the error reply arrives.
    await expect.poll(balance).toBe(before);
  });

  test('to, co nie ma sensu, odpada przed zapłatą', async () => {
    // Balance and request count are both kept, so the last line shows that none of the four
    // refusals cost a token or reached the model.
    const [before, heard] = [await balance(), studio.model.heard.length];
    const huge = new FormData();
    huge.append('file', new Blob([Buffer.alloc(13 * 1024 ** 2)]), 'a.txt');
    expect(await ask(huge)).toMatchObject({ status: 413, ok: false });
    expect((await ask({})).error).toBe('Wklej tekst albo wrzuć plik.');
    expect((await ask({ review: true })).error).toBe('Nie ma pytań do sprawdzenia.');
    expect((await ask({ sourceText: 'x'.repeat(120_001) })).error).toContain('Za duży materiał');
    expect([await balance(), studio.model.heard.length]).toEqual([before, heard]);
  });

  test('otwarty zestaw kosztuje dopiero wtedy, gdy idzie do modelu', async () => {
    const questions = Array(21).fill({ question: 'Kto?' });
    // The same 21 questions are open in both rounds. With an empty history the price is 1; once
    // the user has asked for a change the set goes to the model as well, and the price is 2.
    for (const [history, cost] of [
      [[], 1],
      [[{ role: 'user', text: 'skróć' }], 2],
    ] as const) {
      studio.model.script.push(modelSays({ questions }));
      const reply = await ask({ sourceText: 'Kartka', currentQuestions: questions, history });
      expect(reply.tokenCost).toBe(cost);
    }
  });

  test('obrazek trafia do uploads z miniaturą', async () => {
    // The source is 800 pixels wide, so the thumbnail width of 500 below means that it was really
    // scaled down.
    const picture = sharp({ create: { width: 800, height: 450, channels: 3, background: 'gold' } });
    studio.model.script.push([
      200,
      { data: [{ b64_json: (await picture.png().toBuffer()).toString('base64') }] },
    ]);
    const reply = await studio.call('ai-import/image', { question: 'Ile łap ma kot?' });
    expect(reply).toMatchObject({ tokenCost: 1, filepath: expect.stringMatching(/\d-ai-pytanie\.webp$/) });
    expect(await sharp(inData(reply.thumbnailpath)).metadata()).toMatchObject({ format: 'webp', width: 500 });
    expect(studio.model.heard.at(-1)).toMatchObject({
      path: '/v1/images/generations',
      authorization: `Bearer ${AI_KEY}`,
    });
  });

  test('pula tokenów się kończy, a nazajutrz wraca', async () => {
    const pool = { mode: 'milionerzy', sourceText: 'Pula', genCount: 200 };
    // Each round costs 10, so the loop ends with 0 to 9 tokens whatever earlier tests spent.
    // Starting from 196, for instance, 19 rounds leave 6, and the next request must get 402.
    while ((await balance()) >= 10) {
      studio.model.script.push(modelSays({ questions: [] }));
      expect((await ask(pool)).tokenCost).toBe(10);
    }
    expect(await ask(pool)).toMatchObject({ status: 402, needTokens: true, cost: 10 });
    // Twenty-six hours reaches the next day even when the clocks change in between. The expected
    // 200 also shows that the pool is refilled, not added to what was left.
    vi.setSystemTime(Date.now() + 26 * 3_600_000);
    expect((await studio.call('account/refresh', {}).finally(vi.useRealTimers)).account.tokens).toBe(200);
  });
});

describe('biblioteka', () => {
  // The second question is blank, so a save is expected to count 1 and drop it.
  const questions = [{ type: 'OPEN', question: 'Kto?' }, { question: ' ' }];
  const save = (mode: string, filename: string, more = {}) =>
    studio.call('ai-import/save', { mode, filename, questions, ...more });
  const address = (mode: string, name: string) =>
    `ai-import/library/${encodeURIComponent(name)}?mode=${mode}`;

  test.each(['quiz', 'party', 'familiada'])('%s: zapis, odczyt, zmiana nazwy i usunięcie', async (mode) => {
    const filename = 'I co dalej....json';
    // The slash and the colon disappear while the three dots stay, and the extension adds a
    // fourth.
    expect(await save(mode, 'I co/: dalej...')).toMatchObject({ filename, count: 1 });
    // A name that differs only in letter case is the same set. Without loadedFilename the save is
    // refused with 409; with it the save goes through and the file keeps its first spelling.
    expect(await save(mode, 'i CO dalej...')).toMatchObject({ status: 409, exists: true });
    expect(await save(mode, 'i CO dalej...', { loadedFilename: filename })).toMatchObject({
      ok: true,
      filename,
    });
    expect((await studio.call(address(mode, filename))).questions).toMatchObject([{ question: 'Kto?' }]);
    const to = 'I CO DALEJ....json';
    await studio.call('ai-import/rename', { mode, from: filename, to });
    const { files } = await studio.call(`ai-import/library?mode=${mode}`);
    // After a rename that changes only letter case, the list must hold one entry under the new
    // spelling and no golden or manifest file.
    expect(files.filter((name: string) => /dalej|golden|manifest/i.test(name))).toEqual([to]);
    expect((await studio.call(address(mode, to), undefined, 'DELETE')).files).not.toContain(to);
  });

  test('nazwa ze znakiem zapytania, którą zostawił edytor Familiady, prowadzi do tego samego pliku', async () => {
    const name = 'Kto zna Anię?.json';
    // Written straight to disk, as another editor would leave it. Opening it and saving over it
    // must both keep the question mark in the name.
    writeFileSync(inData(`familiada/${name}`), JSON.stringify(questions));
    expect((await studio.call(address('familiada', name))).filename).toBe(name);
    expect(await save('familiada', 'Kto zna Anię?', { loadedFilename: name })).toMatchObject({
      filename: name,
    });
  });

  test('lista boczna dostaje i traci przedrostek, a obce pola pliku zostają', async () => {
    writeFileSync(
      inData('party-quizzes/Para.json'),
      JSON.stringify({ welcome: { title: 'Hej' }, questions }),
    );
    // The listener is set up before the save, otherwise the event could pass before anyone waits
    // for it.
    const told = next(await studio.server.host(), 'party_side_lists', (lists) =>
      lists.some(({ label }) => label === 'Para'),
    );
    const ticked = await save('party', 'Para', {
      loadedFilename: 'Para.json',
      partyMeta: { partySideList: true },
    });
    expect(ticked.filename).toBe('SL - Para.json');
    expect(existsSync(inData('party-quizzes/Para.json'))).toBe(false);
    await told;
    // Renames from Para to Goście and back. The new name is given without the prefix each time,
    // and the reply must still carry it.
    for (const to of ['Goście', 'Para']) {
      const from = to === 'Para' ? 'SL - Goście' : 'SL - Para';
      const renamed = await studio.call('ai-import/rename', { mode: 'party', from, to });
      expect(renamed.filename).toBe(`SL - ${to}.json`);
    }
    await save('party', 'SL - Para', {
      loadedFilename: ticked.filename,
      partyMeta: { partySideList: false },
    });
    expect(existsSync(inData('party-quizzes/SL - Para.json'))).toBe(false);
    // The comparison is exact: welcome has survived, the party fields are filled in, no side list
    // flag remains and the blank question is gone.
    expect(stored('party-quizzes/Para.json')).toEqual({
      welcome: { title: 'Hej' },
      gameMode: 'party',
      disableTimePoints: true,
      defaultPoints: 10,
      questions: questions.slice(0, 1),
    });
  });

  test('złota lista i uszkodzony plik nie udają zestawów', async () => {
    // Turning the side list off takes the prefix away, and what is left is still a reserved name.
    expect(
      (await save('party', 'SL - party-quiz-golden', { partyMeta: { partySideList: false } })).status,
    ).toBe(400);
    expect((await studio.call(address('familiada', 'Familiada-Golden'), undefined, 'DELETE')).status).toBe(
      400,
    );
    // The JSON is cut short on purpose; it must be reported as an error and not open as an empty
    // set.
    writeFileSync(inData('quizzes/zepsuty.json'), '{"questions": [');
    expect((await studio.call(address('quiz', 'zepsuty'))).status).toBe(500);
  });
});

describe('zestawy są gospodarza', () => {
  const questions = [{ question: 'Kto?', answers: ['Ala', 'Ola'], correct: 1 }];

  test.each(['quiz', 'party', 'familiada'])('%s: gość nie czyta biblioteki', async (mode) => {
    await studio.call('ai-import/save', { mode, filename: 'Tajne', questions });
    for (const path of ['library', 'library/Tajne.json']) {
      const address = `${studio.server.url}/api/ai-import/${path}?mode=${mode}`;
      const guest = await fetch(address, { headers: { 'X-Forwarded-For': '10.0.0.7' } });
      // The same address without the header gives 200, so the guest's 403 comes from who is asking
      // and not from a missing set.
      expect([(await fetch(address)).status, guest.status]).toEqual([200, 403]);
    }
  });

  test.each(['../obok', '..\\obok', '..'])('nazwa %s nie wychodzi poza folder', async (filename) => {
    // Lies one level above quizzes, just where ../obok would lead. It must outlive both an
    // overwriting save and a delete.
    writeFileSync(inData('obok.json'), '"cudzy"');
    const saved = await studio.call('ai-import/save', { mode: 'quiz', filename, questions, overwrite: true });
    expect(readdirSync(inData('quizzes'))).toContain(saved.filename);
    // Encoding keeps the slashes inside one path segment. Otherwise fetch would resolve ../ itself
    // and the server would not get to see the name.
    const address = `${studio.server.url}/api/ai-import/library/${encodeURIComponent(`${filename}.json`)}?mode=quiz`;
    expect((await fetch(address, { method: 'DELETE' })).status).toBe(200);
    expect(stored('obok.json')).toBe('cudzy');
  });

  // Unlike the library, which stores this very name in the tests above, these two games refuse it
  // outright.
  test.each(['milionerzy', 'pnm'])('%s nie przyjmuje dwóch kropek w nazwie', async (game) => {
    expect(await studio.call(`${game}/save`, { filename: 'I co dalej...', data: {} })).toMatchObject({
      status: 400,
      error: 'Nieprawidłowa nazwa pliku',
    });
  });
});
