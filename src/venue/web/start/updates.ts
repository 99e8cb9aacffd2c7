/*
 * Looks for a new version once at creation and again on request, has the server download it, and
 * watches that download until it ends. Everything shown lives in closure variables, which
 * `controls` and `windows` read on each render, so a change becomes visible only through `redraw`.
 * The path runs from checkForUpdates to the news window, from its button to download, then through
 * watchDownload, if the file is not ready yet, to the install window. Each window gets its data
 * before it is opened.
 */
import { html, nothing, type TemplateResult } from 'lit';
import type { UpdateCheckResult } from '../../../core/common/updates.ts';
import { getJson, post, postJson } from '../../../ui/web/requests.ts';
import { modal, showModal } from './modal.ts';

type UpdateCheck = Partial<UpdateCheckResult>;

interface DownloadStatus {
  status?: 'idle' | 'downloading' | 'ready' | 'error';
  percent?: number;
  fileName?: string;
  error?: string;
}

export interface Updates {
  /** Przycisk i to, co wyszło ze sprawdzenia. */
  controls(): TemplateResult;
  windows(): TemplateResult;
}

const POLL_MS = 1000;
const NOT_CHECKED = 'Nie można sprawdzić aktualizacji.';
const NOT_DOWNLOADED = 'Nie udało się pobrać pliku.';

export function createUpdates(redraw: () => void): Updates {
  let result: { text: string; tint: 'wait' | 'ok' | 'alarm' } | undefined;
  let news: UpdateCheck = {};
  let progress = '';
  let downloading = false;
  let installer: DownloadStatus = {};
  // Timer id of the running poll, also used to recognise late replies; 0 means that no poll is
  // running.
  let updatePoll = 0;

  function show(text: string, tint: 'wait' | 'ok' | 'alarm') {
    result = { text, tint };
    redraw();
  }

  /** Sprawdzenie, o które nikt nie prosił, odzywa się tylko wtedy, gdy jest nowa wersja. */
  async function checkForUpdates({ asked }: { asked: boolean }) {
    if (asked) show('Sprawdzam...', 'wait');
    const info = await postJson<UpdateCheck>('/api/check-updates', {}).catch(
      (): UpdateCheck => ({ error: NOT_CHECKED }),
    );
    if (info.available === true) {
      show(`Jest nowa wersja ${info.version}.`, 'ok');
      openSiteNews(info);
    } else if (asked) {
      // The text prefers `message`, but the colour depends on `error` alone: a reply carrying both
      // shows the message in the alarm tint.
      show(info.message || info.error || 'Masz najnowszą wersję.', info.error ? 'alarm' : 'ok');
    }
  }

  function openSiteNews(info: UpdateCheck) {
    news = info;
    // Clears the progress line left by an earlier attempt and redraws with the new `news` before
    // the window opens.
    report('', false);
    showModal('site-news');
  }

  function report(text: string, busy: boolean) {
    progress = text;
    downloading = busy;
    redraw();
  }

  async function download() {
    report('Zaczynam pobieranie…', true);
    try {
      const reply = await postJson<{ ready?: boolean; error?: string }>('/api/download-update', {});
      if (reply.error) return report(reply.error, false);
      // Not ready yet, so the button stays disabled and the poll takes over reporting.
      if (reply.ready !== true) return watchDownload();
      showInstallReady(await getJson('/api/update-status'));
      // Keeps the current text and only releases the button, which showInstallReady leaves alone.
      report(progress, false);
    } catch {
      // Reached when either the download request or the status request after it fails.
      report(NOT_DOWNLOADED, false);
    }
  }

  function watchDownload() {
    // A second start replaces the old timer, so two polls never report side by side.
    clearInterval(updatePoll);
    updatePoll = window.setInterval(async () => {
      // Replies slower than a second overlap. If two are in flight and the first says 'ready',
      // updatePoll becomes 0, the second no longer matches its remembered id and is dropped.
      const watched = updatePoll;
      // A failed request gives an empty status, which matches no branch below, so polling simply
      // goes on; 'idle' behaves the same way.
      const now = await getJson<DownloadStatus>('/api/update-status').catch((): DownloadStatus => ({}));
      // Odpowiedź, na którą już nikt nie czeka, otworzyłaby okno drugi raz.
      if (watched !== updatePoll) return;
      if (now.status === 'downloading') {
        // The type check keeps a percent of 0 visible as "0%", while a missing one leaves just the
        // text.
        report(`Pobieranie… ${typeof now.percent === 'number' ? `${now.percent}%` : ''}`, downloading);
      } else if (now.status === 'ready' || now.status === 'error') {
        clearInterval(updatePoll);
        updatePoll = 0;
        report(now.status === 'ready' ? 'Pobrano.' : now.error || NOT_DOWNLOADED, false);
        if (now.status === 'ready') showInstallReady(now);
      }
    }, POLL_MS);
  }

  function showInstallReady(status: DownloadStatus) {
    // The window body reads the file name from `installer`, so it is set and redrawn before the
    // window shows.
    installer = status;
    redraw();
    showModal('install-ready');
  }

  void checkForUpdates({ asked: false });

  return {
    controls: () => html`
      <div class="updates">
        <button type="button" class="button quiet" @click=${() => checkForUpdates({ asked: true })}>🔍 Sprawdź aktualizacje</button>
        ${result ? html`<p class="update-result ${result.tint}" role="status">${result.text}</p>` : nothing}
      </div>`,
    windows: () => html`
      ${modal({
        id: 'site-news',
        title: 'Informacja ze strony',
        body: html`
          <p class="news">${news.changelog || `Dostępna wersja ${news.version}.`}</p>
          <p class="small muted" role="status">${progress}</p>
          <button type="button" class="button main" ?disabled=${downloading} @click=${download}>
            Pobierz nową wersję${news.version ? ` ${news.version}` : ''}
          </button>`,
      })}
      ${modal({
        id: 'install-ready',
        title: 'Plik pobrany',
        closable: false,
        body: html`
          <p>Plik ${installer.fileName || 'instalator'} jest w folderze Pobrane. Zamknij program i zainstaluj nowy plik.</p>
          <button type="button" class="button main" @click=${() => post('/api/install-update', {}).catch(console.warn)}>
            Pokaż plik
          </button>`,
      })}`,
  };
}
