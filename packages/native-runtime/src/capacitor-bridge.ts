import type { HostBridge, SharedFileSet } from '@zarvo/native-contract/bridge';
import type { OperationProgress } from '@zarvo/native-contract/ledger-session';
import { checkSavedFile } from '@zarvo/native-contract/saved-file';
import { Controller } from './controller';
import { Listeners } from './listeners';
import { phoneHost, type TextStore } from './phone-host';
import type { ZarvoHostPlugin } from './phone-plugin';

export interface Phone {
  /** As its application names it: "android", "ios"; "web" in a browser. */
  platform: string;
  plugin: ZarvoHostPlugin;
  /** The page's window, where the bridge then stands as `zarvo`. */
  page: { readonly localStorage: TextStore };
}

const installations = new WeakMap<Phone['page'], Promise<HostBridge>>();

/**
 * Gives a phone's page the host that the desktop's pages have: a controller of its own, which works through the
 * phone's application. In a browser there is none.
 */
export async function installCapacitorBridge(phone: Phone): Promise<HostBridge | null> {
  if (phone.platform === 'web') return null;
  const known = installations.get(phone.page);
  if (known) return known;
  const installation = install(phone);
  installations.set(phone.page, installation);
  // Whoever tries again begins anew.
  installation.catch(() => installations.delete(phone.page));
  return installation;
}

async function install({ platform, plugin, page }: Phone): Promise<HostBridge> {
  const environment = await plugin.getEnvironment();
  const progress = new Listeners<OperationProgress>();
  const shared = new Listeners<SharedFileSet>();
  await quietly(() => plugin.addListener('progress', progress.tell));
  await quietly(() => plugin.addListener('shared', shared.tell));

  const controller = new Controller(phoneHost(plugin, environment, page.localStorage, progress.tell));
  const bridge: HostBridge = {
    onOperationProgress: progress.add,
    onForwardedSave: listener => controller.onForwardedSave(listener),
    onBooksChanged: listener => controller.onBooksChanged(listener),
    getEnvironment: () => controller.getEnvironment(),
    setSession: account => controller.setSession(account),
    renewSession: account => controller.renewSession(account),
    getDevice: store => controller.getDevice(store),
    registerDevice: device => controller.registerDevice(device),
    deviceAction: request => controller.deviceAction(request),
    resumeTransfer: store => controller.resumeTransfer(store),
    openLedger: ledger => controller.openLedger(ledger),
    closeLedger: () => controller.closeLedger(),
    backup: year => controller.backup(year),
    restore: backup => controller.restore(backup),
    print: ({ url, output }) => plugin.print({ url, output }),
    printDocument: ({ html, title, output }) => plugin.printDocument({ html, title, output }),
    saveFile: async file => {
      const { name, mimeType, data } = checkSavedFile(file);
      await plugin.saveFile({ name, mimeType, data });
    },
    sharedFiles: async () => (await plugin.sharedFiles()).shared,
    onSharedFiles: shared.add,
    readSharedFile: async file => (await plugin.readSharedFile(file)).data,
    clearSharedFiles: set => plugin.clearSharedFiles(set),
    ...(platform === 'android' && loginMethods(plugin)),
  };
  Object.defineProperty(page, 'zarvo', { value: Object.freeze(bridge), enumerable: true });
  return bridge;
}

async function quietly(register: () => unknown): Promise<void> {
  try {
    await register();
  } catch {
    // The books open without the phone's news, too.
  }
}

/** Android keeps the password of the last sign-in where the user lets it. */
function loginMethods(plugin: ZarvoHostPlugin): Pick<HostBridge, 'savedLogin' | 'saveLogin'> {
  return {
    savedLogin: () => plugin.savedLogin(),
    saveLogin: ({ email, password }) => plugin.saveLogin({ email, password }),
  };
}
