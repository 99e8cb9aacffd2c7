/*
 * Holds the Polish release notes and picks those the host has not seen yet. The record is keyed by
 * version; releaseNewsSince turns it into blocks, filters them by the last seen and the current
 * version, and sorts them from the newest. Versions are compared piece by piece as numbers, so
 * 1.6.10 counts as newer than 1.6.9.
 */
import { compareReleaseVersions } from './versions.ts';

export interface ReleaseBlock {
  version: string;
  items: readonly string[];
}

/** Co zmieniło się dla gospodarza, od najnowszego wydania. */
export const RELEASE_NEWS: Readonly<Record<string, readonly string[]>> = {
  '1.8.7': [
    'Konto do Studia pytań założysz prosto w programie, pod „Moje konto”.',
    'Poradniki krok po kroku czekają pod ⚙️ na stronie startowej.',
    'Wybór trybu otwiera się pierwszy, a ekran TV dopiero po nim.',
  ],
  '1.8.6': [
    'Zdjęcia gości trafiają na TV szybciej, nawet gdy wysyłają je wszyscy naraz.',
    'Duże zdjęcia z telefonów nie spowalniają już gry.',
  ],
  '1.8.5': [
    'Ruchome tła działają płynnie także w Windows.',
    'Wizualizacje do muzyki w Windows korzystają z mocniejszej karty graficznej.',
  ],
  '1.8.4': ['Studio pytań ułoży quiz z Twojego dokumentu.'],
  '1.7.1': [
    'Panel na telefonie działa na pełnym ekranie.',
    'Przyciski panelu nie chowają się już pod paskiem przeglądarki.',
    'Telefon z panelem nie gaśnie w trakcie gry.',
  ],
  '1.7.0': [
    'Jeden gość wyśle do 20 zdjęć lub filmów na 20 minut.',
    'Kto zaznaczy ich więcej, wybierze najlepsze przed wysłaniem.',
  ],
  '1.6.10': [
    'Nowa wersja pobiera się do folderu Pobrane.',
    'Instalujesz ją, kiedy chcesz: program nie zamknie się sam w trakcie imprezy.',
  ],
  '1.6.9': [
    'W prezentacjach możesz pokazać film.',
    'Film zatrzymuje się, gdy przejdziesz do następnego slajdu.',
    'Głośność filmu zmienisz z telefonu.',
  ],
  '1.6.0': ['Tła ekranu TV mają nowe efekty.'],
  '1.5.0': ['Nowe wizualizacje do muzyki.', 'Wizualizację zmienisz w trakcie utworu.'],
  '1.4.9': ['Zdjęcia przygotowują się szybciej.'],
  '1.4.8': ['Panel na telefonie szybciej wraca po uśpieniu.', 'Większe przyciski na małych telefonach.'],
  '1.4.7': ['Pobieranie nowej wersji pokazuje postęp.'],
  '1.4.6': ['Studio pytań podpowiada błędne odpowiedzi.', 'Pytania ze studia od razu otworzysz w edytorze.'],
  '1.4.5': ['Goście mogą wysłać kilka zdjęć naraz.', 'Duże zdjęcie samo zmniejszy się do ekranu TV.'],
  '1.4.4': [
    'Prezentacje otwierają się szybciej.',
    'Film w prezentacji rusza od razu.',
    'Panel na telefonie pokazuje numer slajdu.',
    'Przejście między slajdami wybierzesz w edytorze.',
  ],
};

/** Przy pierwszej instalacji tylko to, co w niej jest, a nie cała historia. */
export function releaseNewsSince(seenVersion: string, currentVersion: string): ReleaseBlock[] {
  // Seen 1.6.9 and current 1.7.1 give 1.7.1, 1.7.0 and 1.6.10, in that order. The final sort means
  // the result does not depend on the order of keys in the record.
  return Object.entries(RELEASE_NEWS)
    .map(([version, items]) => ({ version, items }))
    .filter(({ version, items }) => {
      // Notes for a version above the running one stay hidden, as does an entry with an empty
      // list.
      if (!items.length || compareReleaseVersions(version, currentVersion) > 0) return false;
      // An empty seenVersion means a first install, where the text must match the current version
      // exactly; a version without its own entry then gives an empty list. Otherwise the seen
      // version itself is left out, so equal versions show nothing.
      return seenVersion ? compareReleaseVersions(version, seenVersion) > 0 : version === currentVersion;
    })
    .sort((a, b) => compareReleaseVersions(b.version, a.version));
}
