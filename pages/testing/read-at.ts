import { onTestFinished } from 'vitest';
import { page } from 'vitest/browser';
import { setTextSize, type TextSizeId } from '~/runtime/appearance/text-size';

/** A screen with the text size that its user has chosen, until the test ends. */
export async function readAt(width: number, height: number, size: TextSizeId): Promise<void> {
  await page.viewport(width, height);
  setTextSize(size);
  onTestFinished(async () => {
    setTextSize('normal');
    await page.viewport(1280, 800);
  });
}
