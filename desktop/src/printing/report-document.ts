const MAX_BYTES = 8 * 1024 * 1024;

/** What a report's page may do: it brings everything with it, and so runs nothing and loads nothing. */
const POLICY = [
  "default-src 'none'",
  "style-src 'unsafe-inline'",
  'img-src data:',
  'font-src data:',
  "script-src 'none'",
  "base-uri 'none'",
  "form-action 'none'",
].join('; ');
/**
 * The policy stands before anything that a page has written, since only there that can't hide it from the browser. The
 * report's own `html` element still gives the document its attributes, and what belongs into the head still goes there.
 */
const BEGINNING = `<!doctype html><meta charset="utf-8"><meta http-equiv="Content-Security-Policy" content="${POLICY}">`;

export function secureReport(html: unknown): string {
  if (typeof html !== 'string' || Buffer.byteLength(html) > MAX_BYTES) {
    throw new Error('The report is too large to print');
  }
  return BEGINNING + html;
}
