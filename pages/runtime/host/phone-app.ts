import type { ZarvoHostPlugin } from '@zarvo/native-runtime/phone-plugin';

declare global {
  interface Window {
    /** The phone application's native layer; absent in a desktop tab and in a browser. */
    Capacitor?: {
      isNativePlatform?: () => boolean;
      getPlatform?: () => string;
      Plugins?: { ZarvoHost?: ZarvoHostPlugin };
    };
  }
}

export function isNativeApp(): boolean {
  return typeof window !== 'undefined' && window.Capacitor?.isNativePlatform?.() === true;
}

/** Gives the page of a phone's application its host. Any other page has one already, or needs none. */
export async function joinPhoneApp(): Promise<void> {
  if (!isNativeApp()) return;
  const app = window.Capacitor;
  const plugin = app?.Plugins?.ZarvoHost;
  if (!plugin) throw new Error('this version of the application keeps no books');
  const { installCapacitorBridge } = await import('@zarvo/native-runtime/capacitor-bridge');
  await installCapacitorBridge({ platform: app.getPlatform?.() ?? '', plugin, page: window });
}
