export const HOST_ORIGIN = 'http://zarvo.localhost';

const ICON = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 32 32"><rect width="32" height="32" rx="6" fill="#234a42"/><path d="M9 9h14L9 23h14" fill="none" stroke="#fff" stroke-width="4"/></svg>`;

/** Shown while the browser starts. */
export function emptyPage(title: string, background: string): string {
  return `<!doctype html><title>${title}</title><link rel="icon" href="data:,"><body style="background:${background}">`;
}

/** What the window's own questions are drawn with, as the pages call it; these serve until the strip has a theme. */
const DIALOG_COLOURS = {
  'color-scheme': 'light',
  '--popover': '#ffffff',
  '--popover-foreground': '#23221d',
  '--card': '#ffffff',
  '--border': '#ddd7c6',
  '--input': '#8d866f',
  '--primary': '#1d5b4f',
  '--primary-foreground': '#ffffff',
  '--ring': '#b35c00',
  '--backdrop': 'rgb(20 24 30 / 35%)',
  '--shadow': '0 0.5rem 1.5rem rgb(20 24 30 / 20%)',
};

/** Gives the same of the theme that a page has now. */
export const READ_DIALOG_COLOURS = `(() => {
  const style = getComputedStyle(document.documentElement);
  const names = ${JSON.stringify(Object.keys(DIALOG_COLOURS))};
  return Object.fromEntries(names.map(name => [name, style.getPropertyValue(name)]).filter(([, value]) => value));
})()`;

function declarations(values: Record<string, string>): string {
  return Object.entries(values)
    .map(entry => entry.join(': '))
    .join('; ');
}

/** The page that holds the window's views; its script makes the rest. */
export function hostPage(title: string, background: string): string {
  return `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<title>${title}</title>
<link rel="icon" href="data:image/svg+xml,${encodeURIComponent(ICON)}">
<style>
  :root { ${declarations(DIALOG_COLOURS)} }
  body { margin: 0; background: ${background}; overflow: hidden; font: .875rem/1.45 "Inter", "Noto Sans", "Segoe UI", system-ui, sans-serif }
  iframe { position: absolute; left: 0; width: 100%; border: 0; visibility: hidden }
  iframe.shown { visibility: visible }
  .strip { top: 0; height: var(--bar-height); max-height: 100%; z-index: 1 }
  .tab { top: var(--bar-height); height: calc(100% - var(--bar-height)) }
  .print { top: 0; height: 100% }
  .full-screen .tab { top: 0; height: 100% }
  dialog { box-sizing: border-box; width: 24rem; max-width: calc(100% - 2rem); padding: 1rem; border: 1px solid var(--border); border-radius: .5rem; background: var(--popover); color: var(--popover-foreground); box-shadow: var(--shadow) }
  dialog::backdrop { background: var(--backdrop) }
  h1 { margin: 0 0 .75rem; font-size: 1rem; font-weight: 600; line-height: 1.25 }
  p { margin: 0 0 .75rem; white-space: pre-line; overflow-wrap: anywhere }
  form { display: flex; flex-wrap: wrap; justify-content: end; gap: .5rem }
  button { height: 1.875rem; padding: 0 .75rem; border: 1px solid var(--input); border-radius: .25rem; background: var(--card); color: inherit; font: inherit; font-weight: 500; line-height: 1; cursor: pointer }
  button.primary { border-color: transparent; background: var(--primary); color: var(--primary-foreground) }
  button:focus { outline: .125rem solid var(--ring); outline-offset: 1px }
</style>
<body></body>
</html>
`;
}
