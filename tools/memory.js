// Na Linuksie glibc zatrzymuje bufory po każdym obrobionym zdjęciu, razem setki megabajtów.
// Ze stałym progiem oddaje je od razu, ale czyta go tylko przy starcie procesu.
export const THRIFTY_MEMORY = { MALLOC_MMAP_THRESHOLD_: '131072' };
