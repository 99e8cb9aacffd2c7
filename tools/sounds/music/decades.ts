/** Pytania do gry Dekady: nasze własne czterotaktowe frazy, każda w brzmieniu swoich lat. */
import { mastered, type Titled } from './built-in.ts';
import { perform, type Style } from './players.ts';
import * as styles from './styles.ts';

/** Tytuł, brzmienie, tempo, akordy i melodia w ósemkach. */
type Song = [title: string, style: Style, tempo: number, chords: string, tune: string];

// biome-ignore format: tabela, jeden utwór w dwóch wierszach
const songs: Record<string, Song[]> = {
  '60': [
    ['Twist na prywatce', styles.twist, 164, 'C C F7 G7',
      'g4 g4 c5:2 eb5 e5 c5:2 | - g5 e5 c5 d5 c5:3 | a4 a4 c5:2 eb5 d5 c5:2 | - d5 f5 d5 b4 g4:3'],
    ['Ostatni wolny w świetlicy', styles.dooWop, 76, 'C,Am F,G7',
      'e5:2 g5:1.333 e5:0.667 c5:2 e5:2 | a5:1.333 g5:0.667 f5:1.333 c5:0.667 d5:4'],
    ['Skuterem nad morze', styles.twist, 172, 'Am G F E7',
      'a5 a5 a5 e5:2 a5 c6 a5 | b5 b5 b5 g5:2 d5:3 | a5 a5 a5 f5:2 c5 f5 a5 | ab5:2 f5 e5:5'],
    ['Pocztówka dźwiękowa', styles.dooWop, 70, 'G,Em Am,D7',
      'd5:1.333 b4:0.667 d5:1.333 g5:0.667 e5:4 | c5:1.333 e5:0.667 a5:2 f#5:1.333 e5:0.667 d5:2'],
    ['Big-beat w remizie', styles.twist, 152, 'D G D A7',
      'f#5:2 a5 f#5:2 d5 e5 f#5 | g5:2 b5 g5:3 - e5 | f#5 a5 b5 a5:2 f#5 d5:2 | e5 e5 g5 e5:2 a4:3'],
  ],
  '70': [
    ['Lustrzana kula', styles.disco, 120, 'Am7 Dm7 G7 C,E7',
      'e5:3 a5:3 g5 e5 | f5:4 d5:0.5 e5:0.5 f5:0.5 g5:0.5 a5:2 | b5:3 g5:3 f5 d5 | e5:2 g5:2 ab5:2 b5:2'],
    ['Dzwony i koturny', styles.funk, 104, 'Em7 Em7 A7 A7',
      'e5:0.5 e5:0.5 - g5 -:0.5 a5:1.5 b4 d5 e5 | -:3 b5:0.5 a5:0.5 g5 e5 d5:0.5 e5:1.5 | a5:0.5 a5:0.5 - g5 -:0.5 e5:1.5 c#5 e5 g5 | -:4 a5:0.5 g5:0.5 e5 g5 a5'],
    ['Dancing w Sopocie', styles.disco, 116, 'Dm7 Gm7 C7 F,A7',
      'a5:2 - f5 a5 c6:3 | bb5 a5 g5 d5:5 | g5:2 - e5 g5 bb5:3 | a5 g5 f5:2 e5:0.5 f5:0.5 g5:0.5 f5:0.5 e5:2'],
    ['Pościg dużym Fiatem', styles.funk, 112, 'Cm7 Cm7 F7 G7',
      'c5:1.5 eb5:1.5 g5 - f5:0.5 eb5:0.5 f5 g5 | bb5:3 g5 -:4 | f5:1.5 a5:1.5 c6 - a5:0.5 g5:0.5 f5 eb5 | d5 - g5 - g5:0.5 g5:0.5 - b4:2'],
    ['Wrotki i cekiny', styles.disco, 126, 'Em7 Am7 D7 G,B7',
      'b4:0.5 d5:0.5 e5:0.5 f#5:0.5 g5:4 f#5 g5 | e5:3 c5:3 e5 g5 | a5:3 f#5:3 d5 a5 | b5:3 g5 f#5:2 eb5:2'],
  ],
  '80': [
    ['Neonowa noc', styles.synthPop, 118, 'Am F C G',
      'a4 - e5 - d5 e5:2 c5 | - c5 f5 e5:2 c5 a4:2 | g4 - e5 - d5 e5:2 g5 | d5:3 b4:3 g4:2'],
    ['Kaseta od ciebie', styles.powerBallad, 84, 'F,C Dm,Bb',
      'a5:1.5 g5:0.5 f5 c5 g5:3 e5 | f5:1.5 e5:0.5 d5 a5 f5:2 d5:2'],
    ['Aerobik z magnetowidu', styles.synthPop, 132, 'D Bm G A',
      'd5+a5:3 d5+f#5:2 e5 f#5 a5 | d5+b5:3 d5+f#5:3 -:2 | d5+b5:3 d5+g5:2 a5 b5 g5 | c#5+a5:2 - c#5+a5:2 e5:3'],
    ['Trwała ondulacja', styles.powerBallad, 78, 'Em,C G,D',
      'b4 e5 g5:2 g5 a5 e5:2 | d5 g5 b5:2 a5:3 f#5'],
    ['Włoskie lato', styles.synthPop, 124, 'Dm Bb Gm A',
      'd5 f5 a5 f5:2 d5 a5:2 | bb5:2 a5 f5:3 d5 f5 | g5 bb5 g5 d5:2 g5 f5:2 | e5:2 c#5 e5:2 a5:3'],
  ],
  '90': [
    ['Dyskoteka w sali gimnastycznej', styles.eurodance, 138, 'Am F G Em',
      'a5:1.5 a5:1.5 e5 a5 b5 c6 a5 | f5:1.5 f5:1.5 c5 f5 g5 a5 f5 | g5:1.5 g5:1.5 d5 g5 a5 b5 d6 | b5:1.5 g5:1.5 e5 b5:1.5 g5:1.5 e5'],
    ['Dziewczyna z bazaru', styles.discoPolo, 136, 'Am Dm E7 Am',
      'e5 e5 a5 e5 c5 d5 e5:2 | f5 f5 a5 f5 d5 e5 f5:2 | e5 ab5 b5 ab5 e5 d5 c5 b4 | c5 e5 a4:4 -:2'],
    ['Kreszowy dres', styles.eurodance, 142, 'Cm Ab Eb Bb',
      'g5 c5:0.5 g5 c5:0.5 g5 f5 g5 eb5 c5 | ab5 c5:0.5 ab5 c5:0.5 ab5 g5 ab5 eb5 c5 | g5 bb4:0.5 g5 bb4:0.5 g5 bb5 g5 eb5 g5 | f5:1.5 d5:1.5 bb4 d5 f5 d5:2'],
    ['Maluchem na zabawę', styles.discoPolo, 142, 'C G7 F,G7 C',
      'g5 e5 g5 e5 c6:2 g5:2 | f5 d5 f5 d5 b5:2 g5:2 | a5 a5 f5 a5 g5 f5 d5 b4 | c5 e5 g5 e5 c5:2 -:2'],
    ['Wakacje z pagerem', styles.eurodance, 134, 'Em C D Bm',
      '- e5 b5 e5:0.5 a5:1.5 g5 e5:2 | - e5 c6 e5:0.5 b5:1.5 g5 e5:2 | - f#5 a5 d5:0.5 a5:1.5 b5 a5:2 | f#5:1.5 d5:1.5 b4 d5 f#5:3'],
  ],
  '00': [
    ['Białe rękawiczki', styles.handsUp, 142, 'Am F C G',
      'c6 a5 e5 c6 a5 e5 b5 c6 | a5 f5 c5 a5 f5 c5 g5 a5 | g5 e5 c5 g5 e5 g5 c6 e6 | d6:1.5 b5:1.5 g5 d6:1.5 c6:1.5 b5'],
    ['Telefon z klapką', styles.clubRnb, 98, 'Dm Dm Gm A',
      'd5:1.5 a4:1.5 d5 eb5:0.5 d5:0.5 - a4:2 | f5:1.5 eb5:1.5 d5 -:2 a4:0.5 bb4:0.5 c#5 | d5:1.5 g4:1.5 bb4 d5:0.5 eb5:0.5 - d5:2 | c#5:1.5 bb4:1.5 a4 -:2 e5 c#5'],
    ['Ręce w górę', styles.handsUp, 146, 'Bm G D A',
      'f#5:1.5 f#5:1.5 b5 f#5 d5 f#5 a5 | g5:1.5 g5:1.5 b5 g5 d5 g5 b5 | a5:1.5 a5:1.5 d6 a5 f#5 a5 d6 | c#6:1.5 a5:1.5 e5 c#6 b5 a5 e5'],
    ['Biodrówki', styles.clubRnb, 102, 'Em C Am B7',
      'e5 b4:0.5 e5:1.5 g5 - f#5:0.5 e5:0.5 b4:2 | e5 c5:0.5 e5:1.5 g5 -:4 | e5 a4:0.5 c5:1.5 e5 - f#5:0.5 e5:0.5 c5:2 | eb5:1.5 b4:1.5 f#5 -:2 c5 b4'],
    ['Opis na komunikatorze', styles.popPunk, 172, 'Gm Eb Bb F',
      'g5 d5 bb5 d5 a5 d5 g5 d5 | g5 eb5 bb5 eb5 c6 eb5 bb5 g5 | f5 d5 bb5 d5 d6 bb5 f5 bb5 | a5:1.5 c6:1.5 a5 f5:2 c5 f5'],
  ],
  '10': [
    ['Selfie o zachodzie', styles.tropical, 104, 'F Am G C',
      '- a5:0.5 c6 a5:0.5 g5 - e5:0.5 g5:1.5 a5 | e5:1.5 c5:1.5 e5 -:2 d5:0.5 e5:0.5 g5 | - d5:0.5 g5 a5:0.5 g5 - d5:0.5 e5:1.5 d5 | c5:1.5 e5:1.5 g5 -:4'],
    ['Hasztag', styles.trap, 140, 'Dm Dm Bb A',
      'd5 a5 f5 a5 bb5:2 a5:2 | d5 a5 f5 a5 e5:2 f5:2 | d5 bb5 f5 bb5 d6:2 bb5:2 | c#6:2 a5:2 e5:2 f5 e5'],
    ['Dmuchany flaming', styles.tropical, 110, 'Bm G D A',
      'f#5:1.5 b5:1.5 a5 f#5:0.5 f#5:0.5 - d5:2 | - d5:0.5 e5 g5:0.5 b5 a5:2 -:2 | f#5:1.5 a5:1.5 d6 a5:0.5 a5:0.5 - f#5:2 | - e5:0.5 f#5 e5:0.5 c#5 e5:2 -:2'],
    ['Czekając na drop', styles.dubstep, 140, 'Em Em C D',
      'b5 b5 g5:2 -:4 | e5 g5 a5 b5 -:4 | c6 c6 g5:2 -:4 | a5 f#5 d5 f#5 -:2 a5:0.5 a5:0.5 a5:0.5 a5:0.5'],
    ['Hulajnoga na minuty', styles.trap, 148, 'Cm Cm Ab G',
      'g5:3 eb5:3 c5:2 | g5 ab5 g5:2 eb5:2 d5:2 | eb5:3 c5:3 ab5:2 | g5:2 d5:2 b4:2 d5:2'],
  ],
};

function question([title, style, tempo, chords, tune]: Song): Titled {
  // Szybkie utwory powtarzają frazę częściej, żeby każdy dał stolikom kilkanaście sekund.
  const times = tempo > 150 ? 3 : 2;
  return mastered('styl', title, () => perform({ style, tempo, chords, tune, times, ending: 'crash' }));
}

/** Odpowiedź to ta sama krótka fanfara, tylko w brzmieniu danej dekady. */
function answer(decade: string, [, style, tempo]: Song): Titled {
  const tune = 'a4 c5 f5:2 b4 d5 g5:2 | e5 g5 c6:6';
  const play = () => perform({ style, tempo, chords: 'F,G C', tune, ending: 'crash' });
  return mastered('odp', `dekady ${decade}`, play, 1.5, `dekady_${decade}`);
}

const decades = Object.entries(songs).map(([decade, list]) => ({
  decade,
  questions: list.map(question),
  answer: answer(decade, list[0] as Song),
}));

/** Kolejność, z której nie da się odgadnąć następnej dekady. */
const ORDER =
  '80 60 00 70 90 10 70 80 90 60 10 00 90 70 10 80 00 60 80 10 60 90 00 70 00 90 60 70 10 80'.split(' ');

/** Na zmianę pytanie i jego odpowiedź. */
export const decadePairs = ORDER.flatMap((name, i) => {
  const decade = decades.find((each) => each.decade === name);
  const song = decade?.questions[ORDER.slice(0, i).filter((before) => before === name).length];
  if (!decade || !song) throw new Error(`Brakuje utworu z lat ${name}`);
  return [song, decade.answer];
});
