/** Poradniki w kolejności menu. Każdy ma plik o swojej nazwie w `web/guides/`. */
export const GUIDES = [
  { name: 'tworzenie-quizu', label: '✨ Własne pytania (Studio pytań)' },
  { name: 'rodzaje-pytan', label: '📋 Rodzaje pytań w Quizie' },
  { name: 'tryb-druzynowy', label: '👥 Tryb drużynowy' },
  { name: 'familiada-wlasna', label: '🎤 Familiada – pełny poradnik' },
  { name: 'sampler-zabawy-muzyczne', label: '🎛️ Sampler i gry muzyczne' },
  { name: 'router-wifi', label: '📶 Router WiFi' },
  { name: 'kiedy-tunel', label: '🌐 Gracze bez WiFi (tunel LTE)' },
  { name: 'wizualizacja-dj', label: '🎧 Wizualizacja DJ (BlackHole)' },
  { name: 'changelog', label: '🆕 Co nowego' },
].map((guide) => ({ ...guide, address: `/poradniki/${guide.name}.html` }));
