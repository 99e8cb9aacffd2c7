/*
 * Steps for browser tests of the quiz editor: waiting for loaders to vanish, adding a question
 * card, saving and naming.
 */
import type { Locator, Page } from 'playwright-core';

export const uploaded = (page: Page) =>
  page.waitForFunction(() => !document.querySelector('.loader:not([hidden])'));

/** Nowa karta na końcu quizu; `kind` to napis na przycisku. */
export async function add(page: Page, kind: string, question: string): Promise<Locator> {
  await page.locator('.add').getByText(kind, { exact: true }).click();
  // The locator is looked up anew at each use, so after another `add` it points at the newer card.
  const card = page.locator('.question-card').last();
  await card.locator('.q-text').fill(question);
  return card;
}

export async function save(page: Page): Promise<void> {
  await page.getByRole('button', { name: '💾 Zapisz na dysku' }).click();
  const anyway = page.getByRole('button', { name: 'Zapisz mimo to' });
  const saved = page.locator('#editor-toast', { hasText: 'Zapisano' });
  // Saving leads to the toast or first to a question, so wait for either before deciding whether
  // to click.
  await anyway.or(saved).first().waitFor();
  if (await anyway.isVisible()) await anyway.click();
  await saved.waitFor();
}

/** Odpowiada w oknie, które pyta o nazwę. */
export async function giveName(page: Page, name: string) {
  await page.getByRole('dialog').getByRole('textbox').fill(name);
  await page.keyboard.press('Enter');
}
