// Column types of the books. Money is in whole paise and quantities in thousandths of a unit, since both are
// added up; prices, percents and factors stay as they were given and are never summed.

export const text = "TEXT NOT NULL DEFAULT ''";
export const paise = 'INTEGER NOT NULL DEFAULT 0';
export const milli = 'INTEGER NOT NULL DEFAULT 0';
export const whole = 'INTEGER NOT NULL DEFAULT 0';
export const given = 'REAL NOT NULL DEFAULT 0';
export const flag = 'INTEGER NOT NULL DEFAULT 0';

/** YYYY-MM-DD; a date that may be missing is a plain text, empty for none. */
export const day = (column: string) =>
  `TEXT NOT NULL CHECK (${column} GLOB '[0-9][0-9][0-9][0-9]-[0-9][0-9]-[0-9][0-9]')`;

export const oneOf = (column: string, values: readonly string[]) =>
  `TEXT NOT NULL CHECK (${column} IN (${values.map(value => `'${value}'`).join(', ')}))`;

/** A record may point at none; whatever is pointed at can't be deleted. */
export const to = (table: string) => `TEXT REFERENCES ${table} (id)`;
