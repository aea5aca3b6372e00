import * as z from 'zod/mini';

/**
 * Tables of a year's books, as of one of its changes. As news they have changed, and that was the last change; with an
 * answer they are what it was read from.
 */
export interface DatedTables {
  /** Rises with every change, also from one run of the engine to the next. */
  at: number;
  tables: readonly string[];
  /** Names the books where they are others than before: restored, or those of another main device. */
  books?: string | undefined;
}

/** As news: the main device has come or gone, whatever it keeps. */
export const MAIN_DEVICE_MOVED = 'main_device';

const MOST_TABLES = 500;

export const datedTables: z.ZodMiniType<DatedTables> = z.object({
  at: z.int().check(z.gte(0)),
  tables: z.array(z.string().check(z.maxLength(100))).check(z.maxLength(MOST_TABLES)),
  books: z.optional(z.string().check(z.maxLength(100))),
});

const WRITTEN = /^\d{1,16}( \w{1,100}){0,500}$/;

export function datedTablesText({ at, tables }: DatedTables): string {
  return [at, ...tables].join(' ');
}

export function readDatedTables(text: string | null | undefined): DatedTables | null {
  if (!text || !WRITTEN.test(text)) return null;
  const [at, ...tables] = text.split(' ');
  return { at: Number(at), tables };
}
