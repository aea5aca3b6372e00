import { type BooksDatabase, value } from '@zarvo/service/database';

interface KeptFigures {
  state: string;
  figures: Map<string, unknown>;
}

const MOST_KEPT = 8;
const keptOf = new WeakMap<BooksDatabase, KeptFigures>();

/** For a figure that several reports need: worked out once for a state of the books, whoever asks first. */
export function keptFigure<Figure>(database: BooksDatabase, name: string, make: () => Figure): Figure {
  // What a transaction sees may be rolled back, and no counter would tell.
  if (database.inTransaction) return make();

  // Read before the figure is made: one that a save overtakes then belongs to the state that has gone.
  const state = stateOf(database);
  let kept = keptOf.get(database);
  if (kept?.state !== state) {
    kept = { state, figures: new Map() };
    keptOf.set(database, kept);
  }
  const { figures } = kept;
  if (figures.has(name)) return figures.get(name) as Figure;
  const figure = make();
  if (figures.size >= MOST_KEPT) figures.clear();
  figures.set(name, figure);
  return figure;
}

/** The first counts what others have saved, the second what this connection has. */
function stateOf(database: BooksDatabase): string {
  return `${value(database, 'PRAGMA data_version')} ${value(database, 'SELECT total_changes()')}`;
}
