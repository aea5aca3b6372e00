/** An amount in paise, above zero where it stands in debit. */
interface Amount {
  date: string;
  paise: number;
}

/** Notes are made out in whole rupees. */
const RUPEE = 100;
/** Nobody credits one price difference by more notes than these. */
const MOST_NOTES = 10;

/**
 * What notes have left of a bill's price differences; both come by date. A note credits them that comes to all that is
 * open on its day, alone or with earlier ones. One of another amount was for something else.
 */
export function openOnBill<Difference extends Amount>(
  differences: readonly Difference[],
  notes: readonly Amount[],
): readonly Difference[] {
  const waiting = [...differences];
  let open: Difference[] = [];
  let unused: Amount[] = [];
  for (const note of notes) {
    while (waiting[0] && waiting[0].date <= note.date) open.push(...waiting.splice(0, 1));
    const others = sumOf(open) ? comingTo(sumOf(open) - note.paise, unused) : undefined;
    if (others) open = [];
    unused = others ? unused.filter(one => !others.includes(one)) : [...unused, note].slice(-MOST_NOTES);
  }
  open.push(...waiting);
  // All of it came back.
  return sumOf(open) === 0 ? [] : open;
}

/** Those of the notes that come to this sum together, to the rupee; none where nothing does. */
function comingTo(sum: number, notes: readonly Amount[]): readonly Amount[] | undefined {
  if (Math.abs(sum) < RUPEE) return [];
  const [first, ...others] = notes;
  if (!first) return undefined;
  const rest = comingTo(sum - first.paise, others);
  return rest ? [first, ...rest] : comingTo(sum, others);
}

function sumOf(amounts: readonly Amount[]): number {
  return amounts.reduce((sum, { paise }) => sum + paise, 0);
}
