import { shuffled } from '../../../../../core/common/chance.ts';
import { countedPhotos } from '../../../../../core/common/polish.ts';
import { captionOf } from '../../../../../core/common/upload-names.ts';
import type { CardPhoto } from '../../../../../ui/common/question-cards.ts';
import { swapped } from '../../../../../ui/web/editor/card-list.ts';
import type { Cards } from '../../../../../ui/web/editor/cards.ts';
import { followUpload } from '../../../../../ui/web/editor/document.ts';
import { reasonOr } from '../../../../../ui/web/editor/on-tv.ts';
import { sendUpload } from '../../../../../ui/web/editor/server-media.ts';
import { showEditorStatus as showStatus } from '../../../../../ui/web/editor/status.ts';
import { uploadedName } from './photo-quality.ts';

/** Zdjęcia gier na zdjęcia; trzyma je serwer. */
export interface PhotoLists {
  addPhotos(key: string, files: readonly File[]): Promise<void>;
  removePhoto(key: string, photo: CardPhoto): Promise<void>;
  movePhoto(key: string, index: number, step: 1 | -1): void;
  shufflePhotos(key: string): void;
  uploadWybMusic(key: string, file: File): Promise<void>;
}

export interface PhotoListsOptions {
  cards: Cards;
  /** Ile miejsc na tej stronie wymienia plik: to samo zdjęcie wgrane dwa razy leży na dysku raz. */
  countUses(name: string): number;
}

export function createPhotoLists({ cards, countUses }: PhotoListsOptions): PhotoLists {
  const find = (key: string) => cards.list.find((card) => card.key === key);
  const changePhotos = (key: string, how: (photos: readonly CardPhoto[]) => readonly CardPhoto[]) =>
    cards.change(key, ({ photos }) => ({ photos: how(photos) }));

  async function removeFile(name: string, type: string) {
    const response = await fetch(`/api/upload/${encodeURIComponent(name)}`, { method: 'DELETE' });
    const reply = await response.json();
    if (reply.deleted) showStatus(`🗑️ Usunięto plik: ${name}`, 'success');
    else if (reply.reason === 'in_use') {
      const file = type === 'WYBORCZY' ? `Plik ${name} jest` : 'Plik';
      showStatus(`ℹ️ ${file} używany w innym quizie — zachowano`, 'warning');
    }
  }

  return {
    async addPhotos(key, files) {
      const card = find(key);
      if (!card) return;
      const isHnc = card.type === 'HNC';
      const failed: string[] = [];
      let advice = '';
      cards.change(key, {
        progress: isHnc ? '⏳ Wgrywam zdjęcia…' : `⏳ Wgrywam ${countedPhotos(files.length)}…`,
      });
      for (const [index, file] of files.entries()) {
        try {
          const { path: url } = await sendUpload(file, file.name);
          const text = isHnc ? captionOf(file.name, 24) : '';
          changePhotos(key, (photos) => [...photos, { key: `${Date.now()}-${index}`, url, text }]);
        } catch (error) {
          console.error(`Nie wgrano zdjęcia ${file.name}:`, error);
          failed.push(file.name);
          advice = reasonOr(advice, error);
        }
        if (!isHnc) cards.change(key, { progress: `⏳ Wgrywam… ${index + 1} / ${files.length}` });
      }
      cards.change(key, { progress: undefined });
      if (failed.length > 0) showStatus(`Nie wgrano: ${failed.join(', ')}. ${advice}`, 'error');
    },

    async removePhoto(key, photo) {
      const name = uploadedName(photo.url);
      if (name && countUses(name) <= 1) {
        await removeFile(name, find(key)?.type ?? '').catch((error) =>
          console.error(`Nie usunięto pliku ${name}:`, error),
        );
      }
      changePhotos(key, (photos) => photos.filter((each) => each.key !== photo.key));
    },

    movePhoto: (key, index, step) => changePhotos(key, (photos) => swapped(photos, index, step)),

    shufflePhotos: (key) => changePhotos(key, (photos) => shuffled(photos)),

    async uploadWybMusic(key, file) {
      try {
        cards.change(key, { bgMusic: (await followUpload(sendUpload(file, file.name))).path });
      } catch (error) {
        const reason = (error as Error).message.replace(/^Błąd: /, '');
        showStatus(`Błąd wgrywania muzyki: ${reason}`, 'error');
      }
    },
  };
}
