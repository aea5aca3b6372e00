/*
 * Gets the text out of a PDF with regular expressions and zlib alone. It indexes the objects by
 * number, picks out the pages, and turns the glyph codes of a page's content into letters through
 * the ToUnicode tables of its fonts. It relies on objects of generation 0, one content stream for
 * a page and glyph codes of four hex digits.
 */
import { inflateSync } from 'node:zlib';

/** What a PDF written by the browser says, in the order in which it is drawn. */
export function pdfText(pdf: Buffer): string {
  // Latin-1 makes one character of each byte, so `inflated` can turn a compressed stream back into
  // the same bytes.
  const objects = new Map(
    [...pdf.toString('latin1').matchAll(/(\d+) 0 obj\s([\s\S]*?)endobj/g)].map(([, id = '', body = '']) => [
      id,
      body,
    ]),
  );
  const letters = (font: string) => {
    const [, map = ''] = /\/ToUnicode (\d+) 0 R/.exec(objects.get(font) ?? '') ?? [];
    return readLetters(inflated(objects.get(map)));
  };
  const pages = [...objects.values()].filter(body => /\/Type \/Page\b(?!s)/.test(body));
  return pages
    .map(page => {
      const fonts = new Map(
        [...page.matchAll(/\/(F\d+) (\d+) 0 R/g)].map(([, name = '', id = '']) => [name, letters(id)]),
      );
      const [, contents = ''] = /\/Contents (\d+) 0 R/.exec(page) ?? [];
      return drawnText(inflated(objects.get(contents)), fonts);
    })
    .join('\n');
}

function inflated(body = ''): string {
  const [, stream] = /stream\r?\n([\s\S]*)\r?\nendstream/.exec(body) ?? [];
  return stream ? inflateSync(Buffer.from(stream, 'latin1')).toString('latin1') : '';
}

function drawnText(content: string, fonts: ReadonlyMap<string, ReadonlyMap<number, string>>): string {
  let font: ReadonlyMap<number, string> | undefined;
  let text = '';
  // Takes font choices, glyph strings and ends of text blocks in drawing order, since a glyph code
  // means nothing without the font chosen before it.
  for (const [, name, glyphs, end] of content.matchAll(/\/(F\d+) [\d.]+ Tf|<([0-9A-F]+)>|\b(ET)\b/gi)) {
    if (name) font = fonts.get(name);
    if (glyphs)
      text += codes(glyphs)
        .map(code => font?.get(code) ?? '')
        .join('');
    if (end) text += '\n';
  }
  return text;
}

/** The letters that a font's glyphs stand for. */
function readLetters(map: string): Map<number, string> {
  const letters = new Map<number, string>();
  const tables = map.matchAll(/beginbf(char|range)([\s\S]*?)endbf/g);
  for (const [, kind, table = ''] of tables) {
    for (const line of table.trim().split('\n')) {
      // A char line `<0003> <0041>` has no third number, so `start` falls back to the second and
      // code 3 becomes A. A range line `<0003> <0005> <0041>` makes codes 3 to 5 into A, B and C.
      const [first = 0, last = 0, start = last] = [...line.matchAll(/<([0-9A-F]+)>/gi)].map(([, hex = '']) =>
        Number.parseInt(hex, 16),
      );
      const end = kind === 'range' ? last : first;
      for (let code = first; code <= end; code += 1) {
        letters.set(code, String.fromCodePoint(start + code - first));
      }
    }
  }
  return letters;
}

function codes(hex: string): number[] {
  return (hex.match(/.{4}/g) ?? []).map(code => Number.parseInt(code, 16));
}
