/*
 * Keeps the logo, the caption and their style, and lays them over each state of the show. The bank
 * is loaded once, then changed in memory by the socket events here and by the scene player, which
 * holds the same object. A change is sent to the pages and written to disk, except for the caption
 * text, which lives in memory only. The logo address carries a version, so pages fetch the picture
 * again when it changes.
 */
import { statSync } from 'node:fs';
import { join } from 'node:path';
import { readRecord } from '../../../core/common/read.ts';
import type { Core } from '../../../core/server/core.ts';
import type { PageConnection } from '../../../core/server/hub.ts';
import { readJson, writeJson } from '../../../core/server/storage/json-file.ts';
import type { Places } from '../../../core/server/storage/places.ts';
import '../../common/show/events.ts';
import { NO_TEXT, patchStyle, patchText, readFontIndex } from '../../common/show/overlay-style.ts';
import {
  BANK_FILE,
  type DmxShowBank,
  defaultBank,
  getDmxShowLogoBaseUrl,
  isValidLogoGraphic,
  readBank,
  readLogoNumber,
  sanitizeCustomLogoUrl,
  shownGraphic,
} from '../../common/show/scene-bank.ts';
import { type DmxLogoOverlay, mergeOverlayIntoState, type StageLook } from '../../common/show/tv-state.ts';

/**
 * Starts with the default bank both when there is no file and when it cannot be read as a record.
 */
function loadBank(path: string): DmxShowBank {
  const stored = readJson(path, readRecord);
  return stored ? readBank(stored) : defaultBank();
}

/** Nic dla adresu spoza programu i dla pliku, którego nie ma. */
function changedAt({ uploadsDir, publicDir }: Places, url: string): number | undefined {
  // Runs before the disk is touched, as a path with ".." could lead join out of the folder.
  if (!url.startsWith('/') || url.includes('..')) return undefined;
  // /uploads/para.png is looked up as para.png in the uploads folder, any other path under the
  // public one.
  const file = url.startsWith('/uploads/')
    ? join(uploadsDir, url.slice('/uploads/'.length))
    : join(publicDir, url);
  try {
    return Math.floor(statSync(file).mtimeMs);
  } catch {
    return undefined;
  }
}

export type ShowOverlay = ReturnType<typeof createShowOverlay>;

/** Logo i napis nad pokazem oraz plik banku, w którym leży ich styl. */
export function createShowOverlay({ io, places }: Core, presentationLogo: () => string) {
  const bankFile = join(places.dataDir, BANK_FILE);
  // Shared by reference, so the object itself must stay the same; change its fields instead of
  // replacing it.
  const bank = loadBank(bankFile);
  let dmxShowText = NO_TEXT;
  /** Adres inny w każdym stanie kazałby telewizorowi pobierać logo czterdzieści razy na sekundę. */
  let announcedAt = Date.now();

  function getDmxShowLogoUrl(): string {
    const url = getDmxShowLogoBaseUrl(shownGraphic(bank), presentationLogo(), bank.customLogoUrl);
    // The file's own time wins and holds until the file changes. Without a file the last
    // announcement time stands in, and that moves only with a broadcast.
    return `${url}?v=${changedAt(places, url) ?? announcedAt}`;
  }

  const buildDmxLogoPayload = (): DmxLogoOverlay => ({
    id: shownGraphic(bank),
    url: getDmxShowLogoUrl(),
    number: bank.logoNumber,
    numberFontIndex: bank.logoNumberFontIndex,
    sizePct: bank.liveStyle.logo.sizePct,
  });

  function broadcastDmxLogoUrl() {
    // Must come before the payload is built, because the address in it may use this time.
    announcedAt = Date.now();
    io.emit('dmx_show_logo_url', buildDmxLogoPayload());
  }

  /** Mówi, czy plik się zapisał; pokaz idzie dalej z pamięci. */
  function persistDmxShowBank(): Promise<boolean> {
    // Sent before the write, so pages do not wait for the disk and see the change even if saving
    // fails.
    io.emit('dmx_show_bank', bank);
    // A failed write resolves to false instead of rejecting, which lets callers drop the promise
    // with void.
    return writeJson(bankFile, bank).then(
      () => true,
      (error: Error) => {
        console.warn('[dmx-show] Nie zapisano banku scen:', error.message);
        return false;
      },
    );
  }

  const emitDmxShowStyle = () => void io.emit('dmx_show_style', bank.liveStyle);

  function events({ on, onHost, socket, id: originId }: PageConnection) {
    on('dmx_show_bank_get', () => {
      // Answers to the get events go to the asking page alone, while changes are broadcast.
      socket.emit('dmx_show_bank', bank);
      socket.emit('dmx_show_logo_url', buildDmxLogoPayload());
    });
    on('dmx_show_style_get', () => void socket.emit('dmx_show_style', bank.liveStyle));
    on('dmx_show_text_get', () => void socket.emit('dmx_show_text', dmxShowText));
    onHost('dmx_show_style_update', (patch) => {
      bank.liveStyle = patchStyle(bank.liveStyle, patch);
      void persistDmxShowBank();
      emitDmxShowStyle();
    });
    onHost('dmx_show_logo_graphic', ({ id }) => {
      // An unknown graphic is ignored before anything is saved or sent.
      if (!isValidLogoGraphic(id)) return;
      bank.logoGraphic = id;
      void persistDmxShowBank();
      broadcastDmxLogoUrl();
    });
    onHost('dmx_show_logo_set', ({ id, customLogoUrl, number, numberFontIndex, sizePct }) => {
      // A missing or refused address keeps the previous one, so this event cannot clear it.
      bank.customLogoUrl = sanitizeCustomLogoUrl(customLogoUrl) || bank.customLogoUrl;
      // Fields are optional: one that is absent or of the wrong type leaves its setting alone.
      if (typeof number === 'string') bank.logoNumber = readLogoNumber(number);
      if (typeof numberFontIndex === 'number') bank.logoNumberFontIndex = readFontIndex(numberFontIndex);
      if (typeof sizePct === 'number') bank.liveStyle = patchStyle(bank.liveStyle, { logo: { sizePct } });
      if (isValidLogoGraphic(id)) bank.logoGraphic = id;
      void persistDmxShowBank();
      broadcastDmxLogoUrl();
      // The size is part of the live style, so the style has to go out along with the logo.
      emitDmxShowStyle();
    });
    onHost('dmx_show_text_update', (patch) => {
      dmxShowText = patchText(dmxShowText, patch);
      // The sender gets its own change back too; originId lets a page tell that echo from someone
      // else's edit. It is added to the message, not to the stored text.
      io.emit('dmx_show_text', { ...dmxShowText, originId });
    });
  }

  return {
    bank,
    getDmxShowLogoUrl,
    broadcastDmxLogoUrl,
    persistDmxShowBank,
    emitDmxShowStyle,
    // Style, text and logo are read at the moment of the call, so merging an old state again
    // brings its overlay up to date.
    mergeDmxOverlay: (look: StageLook) =>
      mergeOverlayIntoState(look, bank.liveStyle, dmxShowText, buildDmxLogoPayload()),
    // The caption text is not part of the greeting; a page asks for it with dmx_show_text_get.
    greeting({ socket }: PageConnection) {
      socket.emit('dmx_show_bank', bank);
      socket.emit('dmx_show_style', bank.liveStyle);
      socket.emit('dmx_show_logo_url', buildDmxLogoPayload());
    },
    events,
  };
}
