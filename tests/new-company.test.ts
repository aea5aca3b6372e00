import { expect, test } from 'vitest';
import type { Zarvo } from '../desktop/testing/start-zarvo';
import { newComputer, openZarvo } from './open-zarvo';

const COMPANY = 'Sri Lakshmi Traders';

async function signUp({ tab, screen }: Zarvo): Promise<void> {
  await tab.getByLabel('Email').waitFor();
  await screen.keyboard.press('F9');
  const entries = [
    ['Your name', 'Lakshmi'],
    ['Business name', COMPANY],
    ['Legal name', ''],
    ['GSTIN', '37ABCDE1234F1Z5'],
    ['Place', 'Guntur'],
    ['Email', 'lakshmi@example.in'],
    ['Password', 'a long password'],
  ] as const;
  for (const [label, text] of entries) {
    await expect
      .poll(() => tab.getByLabel(label, { exact: true }).evaluate(field => field.matches(':focus')))
      .toBe(true);
    await screen.keyboard.type(text);
    await screen.keyboard.press('Enter');
  }
  await screen.keyboard.press('F3');
}

test('a new user creates a company, works in tabs, and finds them again after the next start', async () => {
  const folder = await newComputer();
  const zarvo = await openZarvo(folder);
  const { screen, strip, tab } = zarvo;
  const tabs = strip.getByRole('tab');
  const company = tab.getByRole('button', { name: COMPANY });
  await signUp(zarvo);
  await company.waitFor({ timeout: 30_000 });

  await screen.keyboard.press('Control+Shift+D');
  await expect.poll(() => tabs.count()).toBe(2);
  await company.waitFor();
  await screen.keyboard.press('Control+w');
  await expect.poll(() => tabs.count()).toBe(1);
  await screen.keyboard.press('Control+Shift+T');
  await expect.poll(() => tabs.count()).toBe(2);
  await company.waitFor();

  await screen.close({ runBeforeUnload: true });
  expect(await zarvo.ended).toBe(0);

  const next = await openZarvo(folder);
  await next.tab.getByRole('button', { name: COMPANY }).waitFor({ timeout: 30_000 });
  expect(await next.strip.getByRole('tab').count()).toBe(2);
  const steps = await next.steps();
  expect(steps.get('backend-spawn')).toBeLessThan(steps.get('tab-loaded') ?? 0);
});
