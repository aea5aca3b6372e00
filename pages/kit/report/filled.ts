/** Whether any line fills a column. */
export interface Filled {
  /** One of those that Find chose from: while somebody types there, the table keeps its columns. */
  listed: boolean;
  /** One of those that it left: paper and workbook have no empty columns. */
  found: boolean;
}

/** By their keys, the columns that say nothing unless some line fills them. */
export type FilledColumns = Readonly<Partial<Record<string, Filled>>>;

export function filledBy<Line>(
  listed: readonly Line[],
  found: readonly Line[],
  fills: (line: Line) => boolean,
): Filled {
  const has = listed.some(fills);
  return { listed: has, found: has && found !== listed ? found.some(fills) : has };
}
