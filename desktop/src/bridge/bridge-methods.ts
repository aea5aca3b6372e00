import type { HostBridge, TabsBridge } from '@zarvo/native-contract/bridge';

/** Methods that only the phone's host offers. */
type OnPhones =
  | 'renewSession'
  | 'savedLogin'
  | 'saveLogin'
  | 'sharedFiles'
  | 'onSharedFiles'
  | 'readSharedFile'
  | 'clearSharedFiles';

export type HostMethod = Exclude<keyof HostBridge, OnPhones>;
export type TabsMethod = keyof TabsBridge;
/** Methods that a page calls; the others take its listeners. */
export type Call<Method extends string> = Exclude<Method, `on${string}`>;
