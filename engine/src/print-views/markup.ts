/** Text that is HTML already; all other text is escaped on its way into a page. */
export class Markup {
  constructor(readonly html: string) {}
}

type Piece = string | number | Markup | readonly Markup[];

export function html(texts: TemplateStringsArray, ...pieces: Piece[]): Markup {
  return new Markup(texts.map((text, index) => text + inserted(pieces[index] ?? '')).join(''));
}

function inserted(piece: Piece): string {
  if (piece instanceof Markup) return piece.html;
  if (typeof piece === 'object') return piece.map(({ html }) => html).join('');
  return String(piece).replace(/[&<>"']/g, character => `&#${character.charCodeAt(0)};`);
}
