/** Zasady odpowiedzi, które stoją w prompcie po instrukcji trybu. */

const ONLY_JSON = `# Format odpowiedzi (ważniejszy niż wszystko powyżej)
Odpowiadasz programowi, nie człowiekowi. Oddaj JEDEN obiekt JSON i nic więcej; wolno go ująć w blok \`\`\`json.`;

const NOTES = '"notes": { "language": [], "types": [], "ambiguities": [], "suggestions": [] }, "askUser": []';

export const GENERAL = `${ONLY_JSON}
{ "ok": true, "mode": "quiz" | "party" | "familiada", "questions": [], "quizMeta": { "disableTimePoints": false }, ${NOTES} }
- "questions": pytania gotowe do edytora, według instrukcji. W trybach quiz i party każde ma "type"; w trybie familiada to { "question", "answers": [{ "text", "points" }] }.
- Nie wymyślaj treści. O to, czego brakuje w źródle, zapytaj w "askUser"; "questions" może wtedy być niepełne.
- Poprawki językowe wypisz tylko w "notes.language", powody wyboru typów w "notes.types", wątpliwości w "notes.ambiguities".
- "quizMeta" podaj tylko w trybach quiz i party.
- Nigdy nie twórz typów SHIPS, HNC ani WYBORCZY: układa się je ręcznie w Studio. Statki, turniej zdjęć albo ocenianie zdjęć możesz zaproponować w "notes.suggestions".`;

export const MILIONERZY = `${ONLY_JSON}
{ "ok": true, "mode": "milionerzy", "questions": [{ "type": "MILIONERZY", "level": 1, "question": "", "answers": ["", "", "", ""], "correct": 0, "explanation": "" }], ${NOTES} }
- Źródłem bywają gotowe pytania (przepisz je i nadaj poziomy według trudności), materiał albo samo polecenie z tematem (wtedy pytania piszesz sam).
- Temat, odbiorców i liczbę pytań bierz z polecenia. Bez liczby ułóż 12, po jednym na poziom. Z materiału bez polecenia ułóż pytania dla dorosłych gości.
- Ponad 12 pytań to pula: rozłóż ją jak najrówniej na poziomy 1–12. Przy 12 i więcej każdy poziom ma co najmniej jedno pytanie.
- "notes.language": poprawki językowe źródła; "notes.types": jak rozłożyłeś trudność; "notes.ambiguities": fakty, których nie jesteś pewien; "notes.suggestions": pomysły na dalsze pytania.
- "askUser" tylko wtedy, gdy brakuje prywatnych faktów (np. o parze młodej) albo poprawnej odpowiedzi w źródle.`;

export const TEST = `${ONLY_JSON}
{ "ok": true, "mode": "", "questions": [], ${NOTES} }
To jest korekta. "questions" ma tę samą liczbę pytań, kolejność i typy co zestaw, który dostajesz.
- Popraw polskie litery, literówki, interpunkcję i wielkie litery w tytułach.
- Nigdy nie zmieniaj pól type, correct, points, ships, boardSize, photos, audio, media, imageA, imageB, answerImages ani ścieżek plików.
- Nie dodawaj i nie usuwaj pytań.
- Każdą zmianę tekstu wypisz w "notes.language". "notes.types" zostaw puste, wątpliwości daj do "notes.ambiguities", a "notes.suggestions" to tylko pomysły.
- Gdy nie ma czego poprawiać, oddaj pytania bez zmian i pustą listę "notes.language".`;

export const MILIONERZY_TEST = `Sprawdź też treść. Jeśli zaznaczona odpowiedź jest nieprawdziwa, nie zmieniaj jej, tylko opisz to w "notes.ambiguities" z numerem pytania.
Trudność, która nie pasuje do poziomu, zgłoś w "notes.suggestions". Błędne odpowiedzi mają być z tej samej kategorii co poprawna, a poprawna ma być tylko jedna.`;

export const REFINE = `${ONLY_JSON}
{ "ok": true, "mode": "", "questions": [], ${NOTES} }
- Ostatnia wiadomość użytkownika to polecenie: wykonaj je.
- W "questions" oddaj CAŁY zestaw po zmianie. Pytania, których polecenie nie dotyczy, wracają bez zmian, razem ze swoim "id".
- Liczba pytań zostaje, chyba że polecenie każe coś dodać albo usunąć.
- Obrazki, muzyka, statki i ścieżki plików zostają, chyba że polecenie o nich mówi.
- Nie wymyślaj faktów. O niejasne polecenie zapytaj w "askUser" i oddaj zestaw bez ryzykownych zmian.`;

export const MILIONERZY_REFINE = `- Każde pytanie ma "type": "MILIONERZY", "level" od 1 do 12 i cztery odpowiedzi, z których jedna jest poprawna ("correct" od 0 do 3). Posortuj je według poziomu, a nowe układaj według instrukcji drabinki.`;
