import { createMemoryHistory } from '@tanstack/react-router';
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { saveControlAccount } from '~/runtime/control/control-account';
import { hostBridge } from '~/runtime/host/bridges';
import { MemoryPhone } from '../../../packages/native-runtime/testing/memory-phone';
import { createAppRouter } from '../router';
import { ShellDocument } from '../shell-document';

afterEach(() => {
  saveControlAccount(null);
  vi.unstubAllGlobals();
});

test("a phone's page joins its application, where the remembered account is signed in and a year opens", async () => {
  const plugin = new MemoryPhone();
  // Requests stay pending for good, so none can succeed or fail during the test.
  vi.stubGlobal('fetch', () => new Promise(() => {}));
  vi.stubGlobal('Capacitor', {
    isNativePlatform: () => true,
    getPlatform: () => 'android',
    Plugins: { ZarvoHost: plugin },
  });
  saveControlAccount({ token: 'kept', userId: 'u1', email: 'a@b.in' });
  const screen = await render(<ShellDocument router={createAppRouter(createMemoryHistory())} />);
  await expect.element(screen.getByText('a@b.in')).toBeVisible();
  // `kept` is the token saved above, so the host was signed in from the remembered account.
  expect(plugin.service.done).toContain('token kept');
  const session = await hostBridge()?.openLedger({ storeId: 'store', ledgerId: 'year', mode: 'local' });
  expect(session?.mode).toBe('managed_primary');
  await hostBridge()?.closeLedger();
});
