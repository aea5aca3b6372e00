import { type BooksDatabase, touching, value } from '@zarvo/service/database';
import { TableUse } from '@zarvo/service/table-use';

interface KeptFigures {
  state: string;
  figures: Map<string, { figure: unknown; use: TableUse }>;
}

const MOST_KEPT = 12;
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
  const known = figures.get(name);
  if (known) return touching(database, known.use, () => known.figure as Figure);
  const use = new TableUse();
  const figure = touching(database, use, make);
  if (figures.size >= MOST_KEPT) figures.clear();
  figures.set(name, { figure, use });
  return figure;
}

/** The first counts what others have saved, the second what this connection has. */
function stateOf(database: BooksDatabase): string {
  return `${value(database, 'PRAGMA data_version')} ${value(database, 'SELECT total_changes()')}`;
}
