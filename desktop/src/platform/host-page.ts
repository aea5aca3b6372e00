/*
 * Builds the window's outer page as one string, with the look written into its styles. The styles
 * alone cover the time before any view exists: `body::before` paints the band of the strip, and
 * the sentence turns visible after three seconds if there is still no iframe. An iframe stays
 * hidden until it gets the class `shown`, and the classes `strip`, `tab` and `print` decide where
 * it lies. With `full-screen` on an element around it, a tab takes the whole height.
 */
import { ICON } from './icon.mjs';
import type { WindowLook } from './window-look';

/**
 * The page that holds the window's views; its script makes the rest. Until they have painted, it has the colours of the
 * strip and of a page already; an old computer that takes its time gets a sentence, too.
 */
export function hostPage(title: string, look: WindowLook): string {
  // An entry of `--band` and a colour becomes `--band: colour`, and all of them land in the first
  // rule for `body`. The keys must therefore be the very names that `var()` asks for below; a
  // missing `--bar-height`, say, would leave the strip and the tabs without their heights.
  const declarations = Object.entries(look).map(entry => entry.join(': '));
  return `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<title>${title}</title>
<link rel="icon" href="data:image/svg+xml,${encodeURIComponent(ICON)}">
<style>
  body { ${declarations.join('; ')} }
  body { margin: 0; background: var(--background); overflow: hidden; font: .875rem/1.45 "Inter", "Noto Sans", "Segoe UI", system-ui, sans-serif }
  body::before { position: absolute; width: 100%; height: var(--bar-height); background: var(--band); content: "" }
  body:not(:has(iframe))::after { position: absolute; top: 45%; width: 100%; color: var(--popover-foreground); text-align: center; opacity: 0; animation: tell 0s 3s forwards; content: "Zarvo is opening…" }
  @keyframes tell { to { opacity: 1 } }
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
