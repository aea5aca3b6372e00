import type { HostBridge, TabsBridge } from '@zarvo/native-contract/bridge';

declare global {
  interface Window {
    /** The host of the books: the desktop process or the phone's; absent in a browser. */
    readonly zarvo?: HostBridge;
    /** Present in every page of the desktop's window. */
    readonly zarvoTabs?: TabsBridge;
  }
}

export function hostBridge(): HostBridge | null {
  return (typeof window !== 'undefined' && window.zarvo) || null;
}

export function tabsBridge(): TabsBridge | null {
  return (typeof window !== 'undefined' && window.zarvoTabs) || null;
}

/** The window's top band is this same document, opened with a mark in its address. */
export function isTabStripPage(): boolean {
  return tabsBridge() !== null && new URLSearchParams(location.search).get('desktopShell') === '1';
}
