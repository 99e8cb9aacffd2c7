/*
 * Supplies ten questions with their answers and points, built once when the module loads. The
 * server merges them with the stored golden list at startup and keeps that result when the shipped
 * list cannot be parsed or yields no questions. A server test expects a newly started server to
 * serve exactly this list, and it picks one question by position, so order and wording matter
 * there too.
 */
import type { FamiliadaQuestion } from './bank.ts';

/**
 * Object.entries returns these text keys in the order written, so the first property becomes row
 * 1. A key that looks like a whole number, such as '7', would jump ahead of the others.
 */
const board = (question: string, points: Record<string, number>): FamiliadaQuestion => ({
  question,
  answers: Object.entries(points).map(([text, worth]) => ({ text, points: worth })),
});

/** Na wypadek, gdyby wbudowanego pliku złotej listy nie dało się przeczytać. */
export const GOLDEN_LIST_DEFAULT: readonly FamiliadaQuestion[] = [
  board('Czego życzymy Młodej Parze?', {
    Szczęścia: 31,
    Miłości: 27,
    Zdrowia: 16,
    Dzieci: 12,
    Pieniędzy: 9,
    Cierpliwości: 5,
  }),
  board('O co najczęściej spierają się małżonkowie?', {
    'O pieniądze': 30,
    'O sprzątanie': 22,
    'O dzieci': 15,
    'O pilota': 12,
    'O teściów': 10,
    'O kołdrę': 6,
    'O drogę': 5,
  }),
  board('Co kobieta nosi w torebce?', {
    Telefon: 22,
    Portfel: 19,
    Szminkę: 16,
    Klucze: 14,
    Chusteczki: 11,
    Lusterko: 8,
    Perfumy: 6,
    Wszystko: 4,
  }),
  board('Dokąd w podróż poślubną?', {
    'Do Włoch': 28,
    'Do Grecji': 23,
    'Na Malediwy': 19,
    'Do Hiszpanii': 14,
    'Do Paryża': 10,
    'Na Mazury': 6,
  }),
  board('Co mąż obiecuje zrobić „jutro”?', {
    'Naprawić kran': 34,
    'Wynieść śmieci': 26,
    'Skosić trawę': 18,
    'Powiesić półkę': 14,
    'Zacząć ćwiczyć': 8,
  }),
  board('Kto płacze na ślubie?', {
    'Mama, czyli teściowa': 40,
    'Panna Młoda': 23,
    Babcia: 14,
    Tata: 11,
    'Pan Młody': 7,
    'Małe dziecko': 5,
  }),
  board('Co babcia mówi wnukom?', {
    'Zjedz jeszcze': 38,
    'Załóż czapkę': 25,
    'Ale wyrosłeś': 17,
    'Kiedy ślub?': 12,
    'Nie mów mamie': 6,
  }),
  board('Gdzie zaprosić na pierwszą randkę?', {
    'Do kina': 33,
    'Do restauracji': 26,
    'Na spacer': 20,
    'Na kawę': 14,
    'Na lody': 7,
  }),
  board('Co dajemy Młodym w prezencie?', {
    Kopertę: 41,
    Kwiaty: 18,
    Wino: 14,
    Pościel: 10,
    'Ekspres do kawy': 8,
    Zastawę: 5,
    'Kupon lotto': 4,
  }),
  board('Co budzi nas w środku nocy?', {
    Dziecko: 27,
    Chrapanie: 21,
    Pęcherz: 16,
    Burza: 13,
    Telefon: 10,
    Komar: 8,
    'Zły sen': 5,
  }),
];
