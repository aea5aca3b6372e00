import { onTestFinished } from 'vitest';
import { cdp, page } from 'vitest/browser';

declare module 'vitest/browser' {
  interface CDPSession {
    send(method: string, parameters: object): Promise<unknown>;
  }
}

/** A phone in place of the computer's screen and mouse, until the test ends. */
export async function holdPhone(): Promise<void> {
  const setTouch = (enabled: boolean) =>
    cdp().send('Emulation.setTouchEmulationEnabled', { enabled, maxTouchPoints: 1 });
  await setTouch(true);
  await page.viewport(390, 800);
  onTestFinished(async () => {
    await setTouch(false);
    await page.viewport(1280, 800);
  });
}
