import { ownFolder } from '../core/server/places.ts';

/** Folder z serwerem i stronami. Nie ze zmiennej środowiska: nowa wersja dziedziczy ją po starej. */
export const getAppRoot = ownFolder;
