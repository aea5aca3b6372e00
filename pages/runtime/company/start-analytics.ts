import { serviceEnvironment } from '@zarvo/native-contract/service-environment';
import { dropAnalyticsQueue, setAnalyticsProperties } from '../analytics/events';
import { hostBridge, isTabStripPage } from '../host/bridges';
import { UI_BUILD_ID } from './version';

/** Usage is told to nobody unless the page works with one of the product's own services. */
export async function startAnalytics(): Promise<void> {
  try {
    const host = hostBridge();
    const environment = isTabStripPage()
      ? null
      : serviceEnvironment(host ? (await host.getEnvironment()).controlUrl : location.origin);
    if (environment) setAnalyticsProperties({ environment, ui_commit: UI_BUILD_ID });
    else dropAnalyticsQueue();
  } catch (error) {
    dropAnalyticsQueue();
    console.warn('Analytics did not start', error);
  }
}
