const NUMBER = new Intl.NumberFormat('en-IN');

/** A number and its noun: "1 match", "1,20,000 matches". */
export function countText(count: number, one: string, many: string): string {
  return `${NUMBER.format(count)} ${count === 1 ? one : many}`;
}
