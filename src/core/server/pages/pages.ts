/*
 * Builds two Express routers for what a browser loads by address: one for pages with short or
 * spoken addresses and for the guest page filled with the current game, the other for folders with
 * uploads, fonts, built scripts and public media. A request passes the handlers in the order they
 * are registered, and each one answers or calls `next`. That order decides which folder wins when
 * names repeat, and which refusals and headers come before a file is sent.
 */
import { createRequire } from 'node:module';
import { dirname, extname, join } from 'node:path';
import { unescape as decoded } from 'node:querystring';
import express, { type Request, type Response, Router } from 'express';
import type { GuestAppInfo } from '../../common/views.ts';
import { sandbox } from '../access/page-policy.ts';
import { hideTags } from '../media/audio/sound-tags.ts';
import type { Places } from '../storage/places.ts';
import { hideAnswerFiles } from './answer-files.ts';
import { escapeHtml, filledPage } from './filled-page.ts';
import { pack, packedFiles } from './packed-files.ts';

const VIDEO = new Set(['.mp4', '.webm', '.mov', '.m4v', '.ogv']);
const IMAGE = new Set(['.png', '.jpg', '.jpeg', '.webp', '.gif', '.svg']);
const PIXEL_FONTS = ['pixelify-sans', 'vt323', 'press-start-2p', 'dotgothic16', 'silkscreen', 'jersey-10'];

/**
 * The folder is found by resolving the package's own `package.json`, wherever it is installed. A
 * missing font package throws while `staticFolders` is being built, not at the first request.
 */
const fontFolder = (font: string) =>
  dirname(createRequire(import.meta.url).resolve(`@fontsource/${font}/package.json`));

/** Strony i grafiki zmieniają się między imprezami; film ma się przewijać bez pobierania od nowa. */
export function staticNoCacheHeaders(res: Response, fileName = ''): void {
  // The extension is compared in lower case, so `FILM.MP4` is kept for an hour like `film.mp4`. A
  // call without a file name goes on to the headers that forbid storing.
  if (VIDEO.has(extname(fileName).toLowerCase())) {
    res.set({ 'Accept-Ranges': 'bytes', 'Cache-Control': 'public, max-age=3600' });
    return;
  }
  res.set({
    'Cache-Control': 'no-store, no-cache, must-revalidate, proxy-revalidate',
    Pragma: 'no-cache',
    Expires: '0',
  });
}

/** Adresy, pod którymi stoi strona z innego pliku. */
const PAGE_ALIASES: Readonly<Record<string, string>> = {
  '/': '/vote.html',
  '/vote.html': '/vote.html',
  '/goscie': '/guest-photos.html',
  '/goscie.html': '/guest-photos.html',
  '/przeboj': '/przeboj-duvadoy.html',
  '/przeboj-duvadoy': '/przeboj-duvadoy.html',
  '/ovra-sampler.html': '/ovra-sampler/index.html',
  '/orvessa.html': '/orvessa/index.html',
  '/razaviv-izora.html': '/razaviv-izora/index.html',
  '/deziz-oruduzi.html': '/deziz-oruduzi/index.html',
  '/kolvator.html': '/kolvator/index.html',
};

/** Tak adres brzmi w ustach prowadzącego i tak goście go wpisują. */
const SPOKEN_ADDRESSES: Readonly<Record<string, string>> = {
  '/gry': '/gra',
  '/goście': '/goscie',
  '/przebój': '/przeboj',
};

const GUEST_HUB = '/gra.html';

export function pageRoutes({ pagesDir }: Places, guestApp: () => GuestAppInfo): Router {
  const routes = Router();
  for (const [address, page] of Object.entries(PAGE_ALIASES)) {
    // `sendFile` runs when the packed variant passes the request on. Its error leads to `next`
    // only before headers have gone out; later the reply has already begun and no other handler
    // could answer.
    routes.get(address, packedFiles(pagesDir, { page }), (_req, res, next) =>
      res.sendFile(page, { root: pagesDir }, (error) => error && !res.headersSent && next()),
    );
  }
  for (const [spoken, address] of Object.entries(SPOKEN_ADDRESSES)) {
    // The route is compared with the encoded path from the request, so `/goście` has to be
    // registered as `/go%C5%9Bcie`.
    routes.get(encodeURI(spoken), (_req, res) => res.redirect(address));
  }
  // Gra stoi już w stronie, więc telefon wczytuje ją obok, a nie dopiero po połączeniu.
  routes.get('/gra', async (req, res, next) => {
    // Asked on each request, so the page names the game of this moment. The JSON is escaped
    // because it lands inside an attribute, where its first quote mark would otherwise end the
    // value. When `ended` is set, the game element gets no `src` and loads nothing.
    const app = guestApp();
    const page = await filledPage(join(pagesDir, GUEST_HUB), {
      'data-app=""': `data-app="${escapeHtml(JSON.stringify(app))}"`,
      'id="game"': app.ended ? 'id="game"' : `id="game" src="${escapeHtml(app.url)}"`,
    });
    if (!page) return next();
    // The same address gives a packed or a plain body depending on the request, which `Vary` tells
    // anything standing between server and phone.
    res.set('Cache-Control', 'no-store').vary('Accept-Encoding').type('html');
    if (req.acceptsEncodings('gzip')) res.set('Content-Encoding', 'gzip').send(await pack(page));
    else res.send(page);
  });
  return routes;
}

export function staticFolders(
  { pagesDir, publicDir, uploadsDir }: Places,
  isHost: (req: Request) => boolean,
): Router {
  const routes = Router();
  const mediaHeaders = (res: unknown, file: string) => staticNoCacheHeaders(res as Response, file);
  const serve = (folder: string, options?: Parameters<typeof express.static>[1]) =>
    express.static(folder, { redirect: false, ...options });

  const uploadHeaders = (res: unknown, file: string) => {
    mediaHeaders(res, file);
    sandbox(res as Response);
    hideTags(res as Response, file);
  };
  const builtInUploads = join(publicDir, 'uploads');
  // Pliki serwera chowa kropka, a Windows otwiera je też pod krótką nazwą, już bez niej.
  routes.use((req, res, next) => {
    // The path is decoded before matching, because `~` may arrive as `%7E`: `ha4f2c%7E1.%70ar`
    // becomes `ha4f2c~1.par` and gets 404, while `kotek~1.mp3` goes on. This has to stay ahead of
    // the folders below, which would otherwise answer first.
    if (/~\w+\.(jso|par)\b/i.test(decoded(req.path))) res.status(404).end();
    else next();
  });
  // The host's uploads come before the built-in ones, so with equal names the host's file is sent.
  // A file missing here falls through to the next folder.
  routes.use('/uploads', serve(uploadsDir, { setHeaders: uploadHeaders, dotfiles: 'ignore' }));
  routes.use('/uploads', serve(builtInUploads, { setHeaders: uploadHeaders }));
  for (const font of PIXEL_FONTS) routes.use(`/fonts/${font}`, serve(fontFolder(font)));

  // Nazwy w tym folderze mają skrót treści, więc telefon pobiera je raz.
  const assets = join(pagesDir, 'assets');
  // Po urwanym wczytywaniu strona prosi o te same pliki pod świeżym adresem.
  routes.use('/assets', (req, _res, next) => {
    // Inside this mount the address has already lost `/assets`, so `/~k3/vote-ab.js` becomes
    // `/vote-ab.js`. Both handlers below depend on the shortened form.
    req.url = req.url.replace(/^\/~\w+\//, '/');
    next();
  });
  routes.use('/assets', packedFiles(assets, { cacheControl: 'public, max-age=31536000, immutable' }));
  routes.use('/assets', serve(assets, { immutable: true, maxAge: '1y' }));
  // Only sets headers and passes the request on. The static handlers keep a `Cache-Control` that
  // is already there, so it survives until the page is sent.
  routes.get(/\.html$/i, (_req, res, next) => {
    staticNoCacheHeaders(res);
    next();
  });
  routes.use('/img/prezentacje', serve(join(publicDir, 'img', 'prezentacje'), { setHeaders: mediaHeaders }));
  const imageHeaders = (res: unknown, file: string) => {
    // Other files, such as sounds, keep the default headers of `express.static`.
    if (IMAGE.has(extname(file).toLowerCase())) staticNoCacheHeaders(res as Response);
    // Tędy prowadzi do nich adres zapisany inaczej, na przykład `/uploads%2Fa.html`.
    if (file.toLowerCase().startsWith(builtInUploads.toLowerCase())) sandbox(res as Response);
  };
  routes.use(packedFiles(pagesDir), serve(pagesDir));
  // The check for answer files shares this chain and comes first, so a refusal is made before the
  // folder is searched.
  routes.use(hideAnswerFiles(publicDir, isHost), serve(publicDir, { setHeaders: imageHeaders }));
  // Reached only when no folder above had an icon; 204 ends the request without a body.
  routes.get('/favicon.ico', (_req, res) => {
    res.status(204).end();
  });
  return routes;
}
