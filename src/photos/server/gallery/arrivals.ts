import { statfs } from 'node:fs/promises';
import { createQueue, type InTurn } from '../../../core/server/in-turn.ts';
import { Refusal } from '../../../core/server/refusal.ts';
import { MAX_GALLERY_BYTES } from '../../common/gallery.ts';
import { createQuota } from '../../common/quota.ts';
import { BLOCKED, NO_DISK, NO_ROOM } from './ingest.ts';
import type { GalleryStore } from './store.ts';

const MIB = 2 ** 20;
/** Druga wysyłka bywa ponowieniem zerwanej. */
const UPLOADS_A_PHONE = 2;
/** Pół galerii w 20 minut: dwustu gości za jednym routerem się zmieści, a zmyślone telefony jej nie zapełnią. */
const MIB_AN_ADDRESS = MAX_GALLERY_BYTES / MIB / 2;
export const DISK = {
  /** Reszta dysku jest dla quizów i zapisów gry. */
  reserve: 1024 * MIB,
  async free(folder: string) {
    const { bavail, bsize } = await statfs(folder);
    return bavail * bsize;
  },
};

export interface Sender {
  guestId: string;
  /** Po nim liczy się jeden telefon: token, a bez niego adres. */
  phone: string;
  /** Pusty, gdy dzieli go cała sala, jak w tunelu. */
  address: string;
}

export interface Arriving {
  /** Przepuszcza plik, dopóki jest na niego miejsce: wysyłka bez końca nie zapełni dysku. */
  metered(chunks: AsyncIterable<Uint8Array>): AsyncIterable<Uint8Array>;
  /** Ponowiona wysyłka czeka, aż ta, po której gość nie dostał odpowiedzi, będzie w galerii. */
  inTurn: InTurn;
  /** Wysyłka skończona albo zerwana; tyle z niej zostało w galerii. */
  settle(keptBytes: readonly number[]): void;
}

/** Wysyłki w drodze liczą się od pierwszego bajtu, a nie dopiero, gdy dojdą. */
export function createArrivals(store: GalleryStore): (sender: Sender) => Arriving {
  const uploads = new Map<string, { count: number; inTurn: InTurn }>();
  const addressQuota = createQuota();
  /** Śmieci od zmyślonych telefonów czekają za sobą, a nie przed zdjęciami całej sali. */
  const addressTurns = new Map<string, InTurn>();
  let underWay = 0;

  /** Ile megabajtów zmieści jeszcze dysk. */
  async function requireRoom(): Promise<number> {
    if (store.usedBytes() + underWay * MIB >= MAX_GALLERY_BYTES) throw new Refusal(507, NO_ROOM);
    const room = ((await DISK.free(store.folder)) - DISK.reserve) / MIB;
    if (room < 0) throw new Refusal(507, NO_DISK);
    return room;
  }

  return ({ guestId, phone, address }) => {
    if (store.isBlocked(guestId, address)) throw new Refusal(403, BLOCKED);
    const own = uploads.get(phone) ?? { count: 0, inTurn: createQueue(1) };
    if (own.count >= UPLOADS_A_PHONE) {
      throw new Refusal(
        429,
        'Z tego telefonu wysyłają się już zdjęcia. Poczekaj, aż dojdą, i wyślij następne.',
      );
    }
    own.count++;
    uploads.set(phone, own);
    const addressTurn = addressTurns.get(address) ?? createQueue(1);
    if (address) addressTurns.set(address, addressTurn);
    const giveBack: ((count: number) => void)[] = [];
    let taken = 0;

    async function takeMegabyte() {
      // Jeden adres bierze najwyżej tyle, ile zostawia innym.
      const most = Math.min(MIB_AN_ADDRESS, await requireRoom());
      const counted = address ? addressQuota(address, 1, Date.now(), most) : () => {};
      if (!counted) {
        throw new Refusal(429, 'Z tej sieci przyszło naraz bardzo dużo zdjęć. Spróbuj za kilka minut.');
      }
      giveBack.push(counted);
      taken++;
      underWay++;
    }

    return {
      inTurn: (work) => own.inTurn(() => addressTurn(work)),
      async *metered(chunks) {
        let room = 0;
        for await (const chunk of chunks) {
          for (; room < chunk.length; room += MIB) await takeMegabyte();
          room -= chunk.length;
          yield chunk;
        }
      },
      settle(keptBytes) {
        const kept = keptBytes.reduce((sum, bytes) => sum + Math.ceil(bytes / MIB), 0);
        for (const release of giveBack.slice(kept)) release(1);
        underWay -= taken;
        if (--own.count === 0) uploads.delete(phone);
      },
    };
  };
}
