import { serviceEnvironment } from '@zarvo/native-contract/service-environment';
import { dropAnalyticsQueue } from '../analytics/events';
import { hostBridge, isTabStripPage } from '../host/bridges';

/** Where usage is told to; a build names it, and without it nothing is told to anybody. */
const RECEIVER: string = import.meta.env.VITE_USAGE_RECEIVER ?? '';

let starting: Promise<void> | null = null;

/** Usage and failures are told only where the page works with one of the product's own services. */
export function startAnalytics(receiver = RECEIVER): Promise<void> {
  starting ??= start(receiver, performance.now());
  return starting;
}

async function start(receiver: string, startedAt: number): Promise<void> {
  try {
    const host = hostBridge();
    const environment =
      receiver && !isTabStripPage()
        ? serviceEnvironment(host ? (await host.getEnvironment()).controlUrl : location.origin)
        : null;
    if (!environment) return dropAnalyticsQueue();
    // The code is loaded only now, since most pages never need it.
    const { startUsage } = await import('./start-usage');
    await startUsage({ receiver, environment, startedAt });
  } catch (error) {
    dropAnalyticsQueue();
    console.warn('Analytics did not start', error);
  }
}
