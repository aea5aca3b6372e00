/** The built scripts of the threads stand beside that of the process. */
export function workerScript(
  name: 'books-worker' | 'report-worker' | 'backup-worker' | 'last-year-worker',
): URL {
  return new URL(`./${name}.js`, import.meta.url);
}
