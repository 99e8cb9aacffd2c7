// Pierwszy import strony tabletu: otwarta wprost z kodu zostałaby przy swojej grze, a `/gra` idzie za telewizorem.
if (window.top === window && !/[?&]solo\b/.test(location.search)) location.replace('/gra');
