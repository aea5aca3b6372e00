import type Database from 'better-sqlite3';

/** The tables that one statement opens. */
export interface OpenedTables {
  read: readonly string[];
  written: readonly string[];
}

/** Which tables statements have touched since it was last asked. */
export class TableUse {
  #statements = new Set<OpenedTables>();

  add(tables: OpenedTables): void {
    this.#statements.add(tables);
  }

  join(other: TableUse): void {
    for (const tables of other.#statements) this.#statements.add(tables);
  }

  hasRead(tables: readonly string[]): boolean {
    return [...this.#statements].some(({ read }) => read.some(table => tables.includes(table)));
  }

  take(): Record<keyof OpenedTables, string[]> {
    const statements = [...this.#statements];
    this.#statements.clear();
    return {
      read: [...new Set(statements.flatMap(({ read }) => read))],
      written: [...new Set(statements.flatMap(({ written }) => written))],
    };
  }
}

const WRITES = ['OpenWrite', 'Clear'];
const OPENS = ['OpenRead', 'ReopenIdx', ...WRITES];

/**
 * Read from the program that the database makes of a statement, which has its views, indexes, triggers and cascades in
 * it: a list kept by hand would miss one some day.
 */
export function openedTables(database: Database.Database, sql: string, parameters: unknown[]): OpenedTables {
  const steps = database.prepare<unknown[], ProgramStep>(`EXPLAIN ${sql}`).all(...parameters);
  const pages = database.prepare<[], TablePage>(
    'SELECT rootpage AS page, tbl_name AS name FROM sqlite_schema',
  );
  const names = new Map(pages.all().map(({ page, name }) => [page, name]));
  const opened = (opcodes: string[]) => {
    const found = steps.filter(({ opcode }) => opcodes.includes(opcode));
    return [
      ...new Set(
        found.map(({ opcode, p1, p2 }) => names.get(opcode === 'Clear' ? p1 : p2) ?? 'sqlite_schema'),
      ),
    ];
  };
  return { read: opened(OPENS), written: opened(WRITES) };
}

interface ProgramStep {
  opcode: string;
  p1: number;
  p2: number;
}

interface TablePage {
  page: number;
  name: string;
}
