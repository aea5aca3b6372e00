/** Solves linear equations: each row has the factors of one, and what they come to at its end. */
export function solveEquations(rows: number[][]): number[] {
  for (let pivot = 0; pivot < rows.length; pivot++) {
    const most = rows.reduce(
      (best, row, index) => (index >= pivot && sizeAt(row) > sizeAt(rows[best]) ? index : best),
      pivot,
    );
    const row = rows[most] ?? [];
    [rows[pivot], rows[most]] = [row, rows[pivot] ?? []];
    for (const other of rows) {
      const part = other === row ? 0 : (other[pivot] ?? 0) / (row[pivot] || 1);
      if (!part) continue;
      for (let column = pivot; column <= rows.length; column++)
        other[column] = (other[column] ?? 0) - part * (row[column] ?? 0);
    }

    function sizeAt(candidate: number[] | undefined): number {
      return Math.abs(candidate?.[pivot] ?? 0);
    }
  }
  return rows.map((row, index) => (row[rows.length] ?? 0) / (row[index] || 1));
}
