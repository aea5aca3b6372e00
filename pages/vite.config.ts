import { execFileSync } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';
import { defineConfig } from 'vite';

const root = fileURLToPath(new URL('.', import.meta.url));

export default defineConfig({
  root,
  resolve: { alias: { '~': root.replace(/\/$/, '') } },
  define: { 'import.meta.env.VITE_BUILD_ID': JSON.stringify(buildId()) },
  build: {
    outDir: fileURLToPath(new URL('../dist/ui', import.meta.url)),
    emptyOutDir: true,
    target: 'chrome120',
    // In kB: what every page starts with comes from this computer, and the benches hold its compressed size.
    chunkSizeWarningLimit: 900,
    rolldownOptions: {
      // Libraries mark their files for a server that isn't there.
      checks: { moduleLevelDirective: false },
      // What every page starts with comes as one file: each further one costs a request before the first frame.
      output: { codeSplitting: { groups: [{ name: 'start', tags: ['$initial'] }] } },
    },
  },
  server: { port: 5199, strictPort: true },
  plugins: [
    {
      name: 'boot-script',
      transformIndexHtml: {
        order: 'pre',
        handler: async html => html.replace('/* boot script */', await bootScript()),
      },
    },
  ],
});

/** What the page runs before its first paint, as one small text. */
async function bootScript(): Promise<() => string> {
  const { outputFiles } = await build({
    stdin: {
      contents: `import { bootAppearance } from './runtime/appearance/boot'; bootAppearance();`,
      resolveDir: root,
    },
    bundle: true,
    minify: true,
    write: false,
    target: 'chrome120',
  });
  const text = outputFiles.map(file => file.text).join('');
  return () => text;
}

/** Names the state of the sources that the pages are built from. */
function buildId(): string {
  try {
    return execFileSync('git', ['rev-parse', '--short=7', 'HEAD'], { cwd: root, encoding: 'utf8' }).trim();
  } catch {
    return '';
  }
}
