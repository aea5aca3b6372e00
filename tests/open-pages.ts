import type { LedgerSession } from '@zarvo/native-contract/ledger-session';
import type { BrowserContext } from 'playwright';
import { onTestFinished } from 'vitest';
import type { RunningEngine } from '../engine/testing/launch-engine';
import { launchPages } from './launch-pages';

/** Opens the application as users get it, until the test ends. */
export async function openPages(
  engine: RunningEngine,
  mode?: LedgerSession['mode'],
): Promise<BrowserContext> {
  const context = await launchPages(engine, [], mode);
  onTestFinished(() => context.browser()?.close());
  return context;
}
