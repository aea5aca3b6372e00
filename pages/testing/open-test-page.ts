/*
 * Bundles one page with esbuild in memory, writing nothing to disk, and sets the result into a
 * blank Playwright page. The caller gets that page once its script has been added, and has to
 * close it.
 */
import { resolve } from 'node:path';
import { build } from 'esbuild';
import type { Browser, Page } from 'playwright';

/** Opens a page of this folder by its file name, built as users get it. */
export async function openTestPage(browser: Browser, file: string): Promise<Page> {
  const { outputFiles } = await build({
    entryPoints: [resolve('pages/testing', file)],
    alias: { '~': resolve('pages') },
    define: { 'import.meta.env': '{}', 'process.env.NODE_ENV': '"production"' },
    loader: { '.woff2': 'dataurl' },
    outdir: 'page',
    bundle: true,
    minify: true,
    write: false,
    format: 'esm',
    jsx: 'automatic',
  });
  // A page without styles yields no such file, so its text is empty.
  const textOf = (ending: string) => outputFiles.find(({ path }) => path.endsWith(ending))?.text ?? '';
  const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
  await page.setContent(`<!doctype html><body><style>${textOf('.css')}</style></body>`);
  await page.addScriptTag({ content: textOf('.js'), type: 'module' });
  return page;
}
