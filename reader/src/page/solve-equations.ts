/** Solves linear equations: each row has the factors of one, and what they come to at its end. */
export function solveEquations(equations: number[][]): number[] {
  const rows = [...equations];
  for (let pivot = 0; pivot < rows.length; pivot++) {
    const sizeAt = (index: number) => Math.abs(rows[index]?.[pivot] ?? 0);
    let largest = pivot;
    for (let index = pivot + 1; index < rows.length; index++)
      if (sizeAt(index) > sizeAt(largest)) largest = index;
    const row = rows[largest] ?? [];
    [rows[pivot], rows[largest]] = [row, rows[pivot] ?? []];
    for (const other of rows) {
      const part = other === row ? 0 : (other[pivot] ?? 0) / (row[pivot] || 1);
      for (let column = pivot; part && column <= rows.length; column++)
        other[column] = (other[column] ?? 0) - part * (row[column] ?? 0);
    }
  }
  return rows.map((row, index) => (row[rows.length] ?? 0) / (row[index] || 1));
}
