/**
 * Słowa, których telewizor nie pokaże. Wpis od czterech liter łapie też środek dłuższego słowa, a „ł”
 * przy porównaniu znika. Dlatego brakuje tu np. „gwałtu” (Gwatemala), „porno” (odporność) i „suki”
 * (prezes Łukasz). Nowy wpis sprawdź na imionach i odpowiedziach z testu obok.
 */

const POLISH = `
  kurwa kurwy kurwę kurwą kurwo kurwie kurew kurwom kurwami kurewski kurewsko kurwić wkurwić wkurwiony skurwysyn
  skurwiel skurwiały chuj huj chuja chujem chujowy chujnia chujek hujowy hujowo pizda pizdy pizdą pizdo pizdu
  piździe pizduś cipa cipsko dupa dupy dupę dupą dupie dupek dupsko jebać jebany jebane jebaniec jebnij jebnięty
  zajebisty zajebiście zajebać wyjebane wyjebać pojebany pojeb ujebany rozjebać dojebać odjebać najebany pierdol
  pierdolić pierdolę pierdolony pierdolnięty spierdalaj wypierdalaj zapierdalać opierdalać rozpierdalać pierdziel
  wyruchać zaruchać gówno gówniarz gówniany zasrany zasraniec obsrany posrany wysrać zesrać sraczka kutas kutasa fiut fiuta
  dziwka kurwiszon burdel sukinsyn szmaciarz debil debilka kretyn kretynka cwel cwele ciota pederasta pedalski
  czarnuch czarnuchy ciapaty brudas żydzisko cycki cycata orgazm spuścić masturbacja pornol pornuch pornograf
  pedofil zoofil gwałciciel zgwałcić zgwałcona hitler hitlera hitlerowi hitlerem hitlerowiec nazista naziści
  nazistów nazizm esesman holokaust holokaustu auschwitz swastyka
`;

const ENGLISH = `
  fuck fucks fucked fucker fuckers fucking motherfucker shit shits shitty shithead bullshit bitch bitches
  bitching cunt cunts dickhead dickheads cocksucker pussies asshole assholes ass jackass dumbass bastard bastards
  whore whores slut sluts slutty wanker wankers wanking bollocks blowjob handjob cumshot dildo dildos vagina boobs
  titties pornhub pornstar pornographic masturbate masturbating orgasm gangbang rapists pedophile nigger niggers
  nigga niggas faggot faggots fag tranny trannies shemale retards retarded nazism holocaust
`;

/** Gwiazdki znikają przy porównaniu, więc liczy się to, co zostaje. */
const MASKED = 'kurw* ch*j p*zda d*pa f*ck fu*k sh*t b*tch c*nt g0wno kurw0';
const DIGITS = 'kurw4 p1zda j3bac dup4 p13rdol 5hit fvck phuck b1tch 4sshole n1gger';
const CHAT = ['lol', 'omg', 'wtf', 'jprdl', 'son of a bitch', 'what the fuck', 'ty suko', 'ja pierdole'];

export const PROFANITY_WORDS: readonly string[] = [
  ...[POLISH, ENGLISH, MASKED, DIGITS].flatMap((words) => words.trim().split(/\s+/)),
  ...CHAT,
];
