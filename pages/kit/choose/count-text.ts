import { formatCount } from '../figures/formats';

/** A number and its noun: "1 match", "1,20,000 matches". */
export function countText(count: number, one: string, many: string): string {
  return `${formatCount(count)} ${count === 1 ? one : many}`;
}
