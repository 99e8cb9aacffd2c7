/** Melodie ludowe i dawnych mistrzów; wszystkie niczyje. Długości w ósemkach, przedtakt dopełniony pauzą. */
import type { DanceName } from './dances.ts';

export type Melody = [
  title: string,
  dance: DanceName,
  tempo: number,
  chords: string,
  tune: string,
  times?: number,
];

// biome-ignore format: tabela, takty obok siebie czyta się jak nuty
export const singAlongs: Melody[] = [
  ['Sto lat', 'waltz', 150, 'C C C G7 G7 G7 G7 C C C C7 F G7 C', `
    g4:4 e4:2 | g4:4 e4:2 | g4:2 a4 g4 f4 e4 | f4:6 | f4:4 d4:2 | f4:4 d4:2 | f4:2 g4 f4 e4 d4 | e4:6 |
    g4 g4 e4:4 | g4 g4 e4:4 | g4:2 c5 b4 a4 g4 | a4:6 | b4:2 b4:2 b4:2 | c5:6`],
  ['Wlazł kotek na płotek', 'waltz', 156, 'C G7 C C G7 C', `
    g4:2 e4:2 e4:2 | f4:2 d4:2 d4:2 | c4 e4 g4:4 | g4:2 e4:2 e4:2 | f4:2 d4:2 d4:2 | c4 e4 c4:4`, 2],
  ['Morskie opowieści (Drunken Sailor)', 'polka', 208, 'Dm Dm C C Dm Dm C Dm Dm Dm C C Dm Dm C Dm', `
    a4:2 a4 a4 a4:2 a4 a4 | a4:2 d4:2 f4:2 a4:2 | g4:2 g4 g4 g4:2 g4 g4 | g4:2 c4:2 e4:2 g4:2 |
    a4:2 a4 a4 a4:2 a4 a4 | a4:2 b4:2 c5:2 d5:2 | c5:2 a4:2 g4:2 e4:2 | d4:4 d4:4 |
    a4:4 a4:3 a4 | a4:2 d4:2 f4:2 a4:2 | g4:4 g4:3 g4 | g4:2 c4:2 e4:2 g4:2 |
    a4:4 a4:3 a4 | a4:2 b4:2 c5:2 d5:2 | c5:2 a4:2 g4:2 e4:2 | d4:4 d4:4`],
  ['Panie Janie', 'polka', 132, 'C C C C C C C,G,C,C C,G,C,C', `
    c4:2 d4:2 e4:2 c4:2 | c4:2 d4:2 e4:2 c4:2 | e4:2 f4:2 g4:4 | e4:2 f4:2 g4:4 |
    g4 a4 g4 f4 e4:2 c4:2 | g4 a4 g4 f4 e4:2 c4:2 | c4:2 g3:2 c4:4 | c4:2 g3:2 c4:4`],
  ['Ogniska już dogasa blask (Auld Lang Syne)', 'ballad', 104, 'G7 C G7 C F C G7 F,G7 C', `
    -:6 g4:2 | c5:3 c5 c5:2 e5:2 | d5:3 c5 d5:2 e5:2 | c5:3 c5 e5:2 g5:2 | a5:6 a5:2 |
    g5:3 e5 e5:2 c5:2 | d5:3 c5 d5:2 e5:2 | c5:3 a4 a4:2 g4:2 | c5:8`],
  ['Stary Donald farmę miał', 'polka', 176, 'C F,C C,G7 C C F,C C,G7 C', `
    c5:2 c5:2 c5:2 g4:2 | a4:2 a4:2 g4:4 | e5:2 e5:2 d5:2 d5:2 | c5:6 g4:2 |
    c5:2 c5:2 c5:2 g4:2 | a4:2 a4:2 g4:4 | e5:2 e5:2 d5:2 d5:2 | c5:8`],
  ['My Bonnie Lies over the Ocean', 'waltz', 168, 'C C F C C C D7 G G7 C F C C Dm G7 C', `
    -:4 g4:2 | e5:3 d5 c5:2 | d5:2 c5:2 a4:2 | g4:2 e4:4 | -:4 g4:2 | e5:3 d5 c5:2 | c5:2 b4:2 c5:2 | d5:6 |
    -:4 g4:2 | e5:3 d5 c5:2 | d5:2 c5:2 a4:2 | g4:2 e4:4 | -:4 g4:2 | a4:2 d5:2 c5:2 | b4:2 a4:2 b4:2 | c5:6`],
  ['Happy Birthday to You', 'waltz', 120, 'G7 C G7 G7 C C7 F C,C,G7 C', `
    -:4 g4:1.5 g4:0.5 | a4:2 g4:2 c5:2 | b4:4 g4:1.5 g4:0.5 | a4:2 g4:2 d5:2 | c5:4 g4:1.5 g4:0.5 |
    g5:2 e5:2 c5:2 | b4:2 a4:2 f5:1.5 f5:0.5 | e5:2 c5:2 d5:2 | c5:6`],
  ['Były sobie kurki trzy', 'polka', 152, 'C F,C G7,C G7,C C,G7 C,G C,G7 C,G C F,C G7,C G7,C', `
    c4:2 c4:2 g4:2 g4:2 | a4:2 a4:2 g4:4 | f4:2 f4:2 e4:2 e4:2 | d4:2 d4:2 c4:4 |
    g4:2 g4:2 f4:2 f4:2 | e4:2 e4:2 d4:4 | g4:2 g4:2 f4:2 f4:2 | e4:2 e4:2 d4:4 |
    c4:2 c4:2 g4:2 g4:2 | a4:2 a4:2 g4:4 | f4:2 f4:2 e4:2 e4:2 | d4:2 d4:2 c4:4`],
  ['Oda do radości', 'march', 124, 'C G7 C C,G C G7 C G7,C', `
    e4:2 e4:2 f4:2 g4:2 | g4:2 f4:2 e4:2 d4:2 | c4:2 c4:2 d4:2 e4:2 | e4:3 d4 d4:4 |
    e4:2 e4:2 f4:2 g4:2 | g4:2 f4:2 e4:2 d4:2 | c4:2 c4:2 d4:2 e4:2 | d4:3 c4 c4:4`],
  ['Glory, glory, alleluja', 'march', 116, 'C C F C C C,Am Dm,G7 C', `
    g4:3 f4 e4:1.5 g4:0.5 c5:1.5 d5:0.5 | e5:4 c5:4 | a4:3 b4 c5:1.5 b4:0.5 c5:1.5 a4:0.5 | g4:4 e4:4 |
    g4:3 f4 e4:1.5 g4:0.5 c5:1.5 d5:0.5 | e5:4 c5:2 c5:2 | d5:2 d5:2 c5:2 b4:2 | c5:8`],
  ['Pada śnieg (Jingle Bells)', 'polka', 200, 'C C C C F C D7 G7 C C C C F C G7 C', `
    e4:2 e4:2 e4:4 | e4:2 e4:2 e4:4 | e4:2 g4:2 c4:3 d4 | e4:8 |
    f4:2 f4:2 f4:3 f4 | f4:2 e4:2 e4:2 e4 e4 | e4:2 d4:2 d4:2 e4:2 | d4:4 g4:4 |
    e4:2 e4:2 e4:4 | e4:2 e4:2 e4:4 | e4:2 g4:2 c4:3 d4 | e4:8 |
    f4:2 f4:2 f4:3 f4 | f4:2 e4:2 e4:2 e4 e4 | g4:2 g4:2 f4:2 d4:2 | c4:8`],
  ['Przybieżeli do Betlejem', 'polka', 124, 'C C,F,C,C C C,F,C,C C Dm,G7 C G7,C', `
    c4 b3 c4 d4 e4 d4 e4 f4 | g4:2 a4:2 g4:4 | c4 b3 c4 d4 e4 d4 e4 f4 | g4:2 a4:2 g4:4 |
    c5:2 g4 g4 a4 g4 f4 e4 | f4:2 f4 a4 g4 f4 e4 d4 | e4:2 f4:2 g4:4 | e4:2 d4:2 c4:4`],
  ['Cicha noc', 'lullaby', 104, 'C C C C G7 G7 C C F F C C F F C C G7 G7 C C C G7 C', `
    g4:3 a4 g4:2 | e4:6 | g4:3 a4 g4:2 | e4:6 | d5:4 d5:2 | b4:6 | c5:4 c5:2 | g4:6 |
    a4:4 a4:2 | c5:3 b4 a4:2 | g4:3 a4 g4:2 | e4:6 | a4:4 a4:2 | c5:3 b4 a4:2 | g4:3 a4 g4:2 | e4:6 |
    d5:4 d5:2 | f5:3 d5 b4:2 | c5:6 | e5:6 | c5:2 g4:2 e4:2 | g4:3 f4 d4:2 | c4:6`],
];

// biome-ignore format: jak wyżej
export const evergreens: Melody[] = [
  ['Marsz weselny (Mendelssohn)', 'march', 132, '- - - Am,B7 Em,Dm C,G7 C Am,B7 Em,Dm C,G7 G7,C', `
    c5:0.667 c5:0.667 c5:0.666 c5:4 c5:0.667 c5:0.667 c5:0.666 |
    c5+e5:6 c5+e5:0.667 c5+e5:0.667 c5+e5:0.666 |
    c5+e5+g5:2 c5+e5:0.667 c5+e5:0.667 c5+e5:0.666 c5+e5+g5:2 c5+e5:0.667 c5+e5:0.667 c5+e5:0.666 |
    c5:4 b4:3 f#4 | a4:2 g4:2 f4:2 d4:2 | c4:4 d4:2 g3:1.5 d4:0.5 | e4:2 c4 e4 g4 c4 e4 g4 |
    c5:4 b4:3 f#4 | a4:2 g4:2 f4:2 d4:2 | c4:4 e4:2 d4:1.5 e4:0.5 | d4:4 c4:4`],
  ['When the Saints Go Marching In', 'march', 208, 'C C C C C C C G G7 C C7 F F C C,G7 C', `
    -:2 c4:2 e4:2 f4:2 | g4:8 | -:2 c4:2 e4:2 f4:2 | g4:8 | -:2 c4:2 e4:2 f4:2 | g4:4 e4:4 | c4:4 e4:4 | d4:8 |
    -:2 e4:2 e4:2 d4:2 | c4:6 c4:2 | e4:4 g4:2 g4:2 | f4:8 | -:4 e4:2 f4:2 | g4:4 e4:4 | c4:4 d4:4 | c4:8`],
  ['La Cucaracha', 'polka', 176, 'G7 C C C G7 G7 G7 G7 C', `
    -:5 g4 g4 g4 | c5:3 e5:2 g4 g4 g4 | c5:3 e5:5 | - c5:2 c5 b4 b4 a4 a4 | g4:5 g4 g4 g4 |
    b4:3 d5:2 g4 g4 g4 | b4:3 d5:5 | - g5:2 a5 g5 f5 e5 d5 | c5:8`],
  ['Nad pięknym modrym Dunajem (Strauss)', 'waltz', 176, 'C C C C C C G7 G7 G7 G7 G7 G7 G7 G7 C C C', `
    -:4 c4:2 | c4:2 e4:2 g4:2 | g4:4 g5:2 | g5:2 -:2 e5:2 | e5:2 -:2 c4:2 | c4:2 e4:2 g4:2 | g4:4 g5:2 |
    g5:2 -:2 f5:2 | f5:2 -:2 b3:2 | b3:2 d4:2 a4:2 | a4:4 a5:2 | a5:2 -:2 f5:2 | f5:2 -:2 b3:2 |
    b3:2 d4:2 a4:2 | a4:4 a5:2 | a5:2 -:2 e5:2 | e5:6`],
  ['Oh! Susanna', 'polka', 200, 'C C C C G7 C C C,G7 C F F C G7 C C C,G7 C', `
    -:6 c4 d4 | e4:2 g4:2 g4:3 a4 | g4:2 e4:2 c4:3 d4 | e4:2 e4:2 d4:2 c4:2 | d4:6 c4 d4 |
    e4:2 g4:2 g4:3 a4 | g4:2 e4:2 c4:3 d4 | e4:2 e4:2 d4:2 d4:2 | c4:8 |
    f4:4 f4:4 | a4:2 a4:4 a4:2 | g4:2 g4:2 e4:2 c4:2 | d4:6 c4 d4 |
    e4:2 g4:2 g4:3 a4 | g4:2 e4:2 c4:3 d4 | e4:2 e4:2 d4:2 d4:2 | c4:8`],
  ['Hava nagila', 'polka', 132, 'E E Am E E E Am E', `
    e4:2 e4:3 g#4 f4 e4 | g#4:2 g#4:3 b4 a4 g#4 | a4:2 a4:3 c5 b4 a4 | g#4:2 f4:0.5 e4:0.5 f4 g#4:4 |
    e4:2 e4:3 g#4 f4 e4 | g#4:2 g#4:3 b4 a4 g#4 | a4:2 a4:3 c5 b4 a4 | g#4:2 f4:0.5 e4:0.5 f4 e4:4`],
  ['Marsz turecki (Mozart)', 'polka', 132, 'Am Am Am Em Em,Am Am Am Em B7,Em', `
    -:6 b4:0.5 a4:0.5 g#4:0.5 a4:0.5 |
    c5 - d5:0.5 c5:0.5 b4:0.5 c5:0.5 e5 - f5:0.5 e5:0.5 d#5:0.5 e5:0.5 |
    b5:0.5 a5:0.5 g#5:0.5 a5:0.5 b5:0.5 a5:0.5 g#5:0.5 a5:0.5 c6:2 a5 c6 |
    b5 a5 g5 a5 b5 a5 g5 a5 | b5 a5 g5 f#5 e5:2 b4:0.5 a4:0.5 g#4:0.5 a4:0.5 |
    c5 - d5:0.5 c5:0.5 b4:0.5 c5:0.5 e5 - f5:0.5 e5:0.5 d#5:0.5 e5:0.5 |
    b5:0.5 a5:0.5 g#5:0.5 a5:0.5 b5:0.5 a5:0.5 g#5:0.5 a5:0.5 c6:2 a5 c6 |
    b5 a5 g5 a5 b5 a5 g5 a5 | b5 a5 g5 f#5 e5:4`],
  ['Kankan (Offenbach)', 'polka', 168, 'C,G7 C G7 C,G7 C,G7 C G7 C,G7,C,C', `
    c4:4 d4 f4 e4 d4 | g4:2 g4:2 g4 a4 e4 f4 | d4:2 d4:2 d4 f4 e4 d4 | c4 c5 b4 a4 g4 f4 e4 d4 |
    c4:4 d4 f4 e4 d4 | g4:2 g4:2 g4 a4 e4 f4 | d4:2 d4:2 d4 f4 e4 d4 | c4 g4 d4 e4 c4:4`],
  ['Amazing Grace', 'lullaby', 120, 'C C C7 F C C Am G G7 C C7 F C C G7 C', `
    -:4 g4:2 | c5:4 e5 c5 | e5:4 d5:2 | c5:4 a4:2 | g4:4 g4:2 | c5:4 e5 c5 | e5:4 d5:2 | g5:6 | -:4 e5:2 |
    g5:4 e5 c5 | e5:4 d5:2 | c5:4 a4:2 | g4:4 g4:2 | c5:4 e5 c5 | e5:4 d5:2 | c5:6`],
  ['Korobiejniki (z gry w klocki)', 'polka', 144, 'E7 Am E7 Am Dm C E7 Am', `
    e5:2 b4 c5 d5:2 c5 b4 | a4:2 a4 c5 e5:2 d5 c5 | b4:3 c5 d5:2 e5:2 | c5:2 a4:2 a4:4 |
    d5:3 f5 a5:2 g5 f5 | e5:3 c5 e5:2 d5 c5 | b4:2 b4 c5 d5:2 e5:2 | c5:2 a4:2 a4:4`],
  ['La donna è mobile (Verdi)', 'waltz', 152, 'C G7 G7 C C G7 F C', `
    e5:2 e5:2 e5:2 | g5:1.5 f5:0.5 d5:4 | d5:2 d5:2 d5:2 | f5:1.5 e5:0.5 c5:4 |
    e5:2 d5:2 c5:2 | c5:1.5 b4:0.5 b4:4 | d5:2 c5:2 a4:2 | a4:1.5 g4:0.5 g4:4`, 2],
  ['Yankee Doodle', 'march', 124, 'C,C,C,G7 C,G7 C,F G7,C', `
    c5 c5 d5 e5 c5 e5 d5 g4 | c5 c5 d5 e5 c5:2 b4:2 | c5 c5 d5 e5 f5 e5 d5 c5 | b4 g4 a4 b4 c5:2 c5:2`, 2],
  ['Oh My Darling, Clementine', 'waltz', 116, 'C C C C G7 G7 C G7 C', `
    -:4 c5:1.5 c5:0.5 | c5:2 g4:2 e5:1.5 e5:0.5 | e5:2 c5:2 c5:1.5 e5:0.5 | g5:3 g5 f5 e5 | d5:4 d5:1.5 e5:0.5 |
    f5:2 f5:2 e5:1.5 d5:0.5 | e5:2 c5:2 c5:1.5 e5:0.5 | d5:3 g4 b4:1.5 d5:0.5 | c5:6`],
  ['Chór weselny (Wagner)', 'ballad', 84, 'C G7,C C,F,F,C Am,D7,G,G C G7,C', `
    g4:2 c5:1.5 c5:0.5 c5:4 | g4:2 d5:1.5 b4:0.5 c5:4 | g4:2 c5:1.5 f5:0.5 f5:2 e5:1.5 d5:0.5 |
    c5:2 b4:1.5 c5:0.5 d5:4 | g4:2 c5:1.5 c5:0.5 c5:4 | g4:2 d5:1.5 b4:0.5 c5:4`],
  ['W grocie Króla Gór (Grieg)', 'polka', 138, 'Am B,Bb Am C', `
    a4 b4 c5 d5 e5 c5 e5:2 | eb5 b4 eb5:2 d5 bb4 d5:2 | a4 b4 c5 d5 e5 c5 e5 a5 | g5 e5 c5 e5 g5:4`, 2],
  ['Kołysanka (Brahms)', 'lullaby', 100, 'C C C C G7 G7 G7 G7 C', `
    -:4 e4 e4 | g4:3 e4 e4:2 | g4:4 e4 g4 | c5:2 b4:3 a4 | a4:2 g4:2 d4 e4 |
    f4:2 d4:2 d4 e4 | f4:4 d4 f4 | b4 a4 g4:2 b4:2 | c5:6`],
  ['We Wish You a Merry Christmas', 'waltz', 148, 'G7 C F D7 G E7 Am F,F,G7 C', `
    -:4 g4:2 | c5:2 c5 d5 c5 b4 | a4:2 a4:2 a4:2 | d5:2 d5 e5 d5 c5 | b4:2 g4:2 g4:2 |
    e5:2 e5 f5 e5 d5 | c5:2 a4:2 g4 g4 | a4:2 d5:2 b4:2 | c5:6`],
  ['O Tannenbaum', 'lullaby', 96, 'C C,C,G7 C Dm,Dm,G7 G7,C,C C,C,G7 C Dm,Dm,G7 G7,C,C', `
    -:4 g4:2 | c5:1.5 c5:0.5 c5:2 d5:2 | e5:1.5 e5:0.5 e5:3 e5 | d5 e5 f5:2 b4:2 | d5:2 c5:2 g4:2 |
    c5:1.5 c5:0.5 c5:2 d5:2 | e5:1.5 e5:0.5 e5:3 e5 | d5 e5 f5:2 b4:2 | d5:2 c5:4`],
];
