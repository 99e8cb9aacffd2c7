/*
 * Wires one gallery instance to the server frame, so the HTTP routes, socket events, relay polling
 * and demo seeding all work on the same object. start launches the polling and the seeding, and
 * the close hook ends both. Guests and the admin panel send the same join event, and the room the
 * socket sits in decides which answer it gets.
 */
import { onlyWhen } from '../../core/server/hub.ts';
import type { Frame, Room } from '../../core/server/room.ts';
import { createGallery, VIEW_ROOM } from './gallery/gallery.ts';
import { galleryRoutes } from './gallery/routes.ts';

/** Zdjęcia gości: z telefonów do wspólnej galerii, stamtąd na telewizor i do ZIP-a dla pary młodej. */
export function createGuestPhotos(frame: Frame): Room {
  const gallery = createGallery(frame);
  const closing = new AbortController();
  let seeding: Promise<unknown> | undefined;

  async function seed() {
    const { seeded = 0, error } = await gallery.seedDemoPhotos({ run: closing.signal });
    if (error) console.warn('[guest-photos] seed:', error);
    if (seeded > 0) console.log(`[guest-photos] wgrano ${seeded} zdjęć testowych z galerii quizu`);
  }

  frame.onClose(async () => {
    gallery.relay.stopPoll();
    closing.abort();
    // Waits only after the abort, so the seeding already has its signal to stop; if start never
    // ran, there is nothing to wait for.
    await seeding;
  });

  return {
    routes: galleryRoutes(gallery, frame.rights),
    views: [{ mode: 'guest-photos', guestPage: { url: '/guest-photos.html', name: 'Wspólna galeria' } }],
    events({ on, onHost, socket }) {
      // Checked again at each event, so a socket that enters admin_room after connecting is still
      // recognised.
      const fromPanel = () => socket.rooms.has('admin_room');
      on('guest_photos_join', () => {
        if (!fromPanel()) return gallery.greet(socket);
        socket.join(VIEW_ROOM);
        socket.emit('guest_photos_state', gallery.getPublicState());
      });
      const command = onlyWhen(fromPanel, onHost);
      command('guest_photos_toggle', gallery.toggleShow);
      command('guest_photos_update_settings', async (settings) => {
        await gallery.updateDisplaySettings(settings);
      });
      // Only an explicit false hides the code; a missing show counts as true.
      command('guest_photos_show_qr', ({ show }) => gallery.setShowQr(show !== false));
    },
    start() {
      const tidying = gallery.store.tidyUp();
      gallery.relay.startPoll();
      // Kept rather than awaited: start hands back the tidying promise without waiting for the
      // seeding.
      seeding = seed();
      return tidying;
    },
  };
}
