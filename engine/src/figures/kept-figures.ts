import { type BooksDatabase, touching, value } from '@zarvo/service/database';
import { TableUse } from '@zarvo/service/table-use';

interface KeptFigures {
  /** Null where somebody tells of each change. */
  state: string | null;
  /** The one that was asked for last at the end. */
  figures: Map<string, { figure: unknown; use: TableUse }>;
}

const MOST_KEPT = 12;
const keptOf = new WeakMap<BooksDatabase, KeptFigures>();

/**
 * Keeps each figure of this connection until one of the tables changes from which it was read. For whoever tells of every
 * change, by calling what this returns; without any tables named, everything may have changed. Answers that are made
 * between a save and its news are forgotten with the news, as all that were read from its tables.
 */
export function keepFigures(database: BooksDatabase): (tables?: readonly string[]) => void {
  const figures: KeptFigures['figures'] = new Map();
  keptOf.set(database, { state: null, figures });
  return tables => {
    for (const [name, { use }] of figures) if (!tables || use.hasRead(tables)) figures.delete(name);
  };
}

/** For a figure that several questions need: worked out once for a state of the books, whoever asks first. */
export function keptFigure<Figure>(database: BooksDatabase, name: string, make: () => Figure): Figure {
  // What a transaction sees may be rolled back, and no counter would tell.
  if (database.inTransaction) return make();

  // Read before the figure is made: one that a save overtakes then belongs to the state that has gone.
  let kept = keptOf.get(database);
  const state = kept?.state === null ? null : stateOf(database);
  if (kept?.state !== state) {
    kept = { state, figures: new Map() };
    keptOf.set(database, kept);
  }
  const { figures } = kept;
  const known = figures.get(name);
  if (known) {
    figures.delete(name);
    figures.set(name, known);
    return touching(database, known.use, () => known.figure as Figure);
  }
  const use = new TableUse();
  const figure = touching(database, use, make);
  const [oldest = ''] = figures.keys();
  if (figures.size >= MOST_KEPT) figures.delete(oldest);
  figures.set(name, { figure, use });
  return figure;
}

/** The first counts what others have saved, the second what this connection has. */
function stateOf(database: BooksDatabase): string {
  return `${value(database, 'PRAGMA data_version')} ${value(database, 'SELECT total_changes()')}`;
}
