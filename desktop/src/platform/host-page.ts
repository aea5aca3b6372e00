export const HOST_ORIGIN = 'http://zarvo.localhost';

const ICON = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 32 32"><rect width="32" height="32" rx="6" fill="#234a42"/><path d="M9 9h14L9 23h14" fill="none" stroke="#fff" stroke-width="4"/></svg>`;

/** Shown before any address is asked for, so that a web server on this computer never is. */
export function emptyPage(title: string, background: string): string {
  return `data:text/html,${encodeURIComponent(`<title>${title}</title><body style="background:${background}">`)}`;
}

/** The page that holds the window's views; its script makes the rest. */
export function hostPage(title: string, background: string): string {
  return `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<title>${title}</title>
<link rel="icon" href="data:image/svg+xml,${encodeURIComponent(ICON)}">
<style>
  :root { color-scheme: light dark; --background: ${background}; --foreground: #fff }
  body { margin: 0; background: var(--background); overflow: hidden; font: 14px/1.45 system-ui, sans-serif }
  iframe { position: absolute; left: 0; width: 100%; border: 0; visibility: hidden }
  iframe.shown { visibility: visible }
  .strip { top: 0; height: var(--bar-height); max-height: 100%; z-index: 1 }
  .tab { top: var(--bar-height); height: calc(100% - var(--bar-height)) }
  .print { top: 0; height: 100% }
  .full-screen .tab { top: 0; height: 100% }
  dialog { min-width: 20rem; max-width: 32rem; padding: 1.25rem; border: 1px solid GrayText; border-radius: 6px }
  dialog::backdrop { background: rgb(0 0 0 / 35%) }
  h1 { margin: 0 0 .75rem; font-size: 1rem }
  p { margin: 0 0 .75rem; white-space: pre-line; overflow-wrap: anywhere }
  form { display: flex; justify-content: end; gap: .5rem; margin-top: 1.25rem }
  button { min-width: 5rem; padding: .35rem .9rem; font: inherit }
  button[autofocus] { background: var(--background); color: var(--foreground); border: 1px solid transparent; border-radius: 3px }
  button:focus-visible { outline: 2px solid Highlight; outline-offset: 2px }
</style>
<body></body>
</html>
`;
}
