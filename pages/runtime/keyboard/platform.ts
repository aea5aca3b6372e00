declare global {
  interface Navigator {
    readonly userAgentData?: { readonly platform: string };
  }
}

/** The systems whose keys differ. Linux and every other system use those of Windows. */
export type Platform = 'mac' | 'windows';

let platform: Platform | undefined;

export function currentPlatform(): Platform {
  platform ??= platformOf(typeof navigator === 'undefined' ? '' : platformName(navigator));
  return platform;
}

export function platformOf(name: string): Platform {
  return /mac/i.test(name) ? 'mac' : 'windows';
}

function platformName(browser: Navigator): string {
  return browser.userAgentData?.platform || browser.platform || browser.userAgent;
}
