/*
 * Shows an explanatory alert when the `done` button of the onboarding preview is clicked.
 */
import '../../../ui/web/admin-key.ts';

document.getElementById('done')?.addEventListener('click', () => {
  alert(
    'W prawdziwej aplikacji tutaj zapisuje się „zapoznałem się” i overlay znika. Przejdź do start.html, aby zobaczyć pełny flow.',
  );
});
