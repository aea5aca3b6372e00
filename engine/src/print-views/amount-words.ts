/**
 * Writes an amount in words with Indian units. It splits the amount into rupees and paise, and
 * wholeInWords breaks each down by the largest unit that fits.
 */
const ONES = [
  ...['', 'One', 'Two', 'Three', 'Four', 'Five', 'Six', 'Seven', 'Eight', 'Nine', 'Ten', 'Eleven', 'Twelve'],
  ...['Thirteen', 'Fourteen', 'Fifteen', 'Sixteen', 'Seventeen', 'Eighteen', 'Nineteen'],
];
const TENS = ['', '', 'Twenty', 'Thirty', 'Forty', 'Fifty', 'Sixty', 'Seventy', 'Eighty', 'Ninety'];
/**
 * Must run from largest to smallest, since the first unit that fits is taken.
 */
const STEPS = [
  [10_000_000, 'Crore'],
  [100_000, 'Lakh'],
  [1000, 'Thousand'],
  [100, 'Hundred'],
] as const;

/** Rupees One Lakh Two Thousand and Fifty Paise Only */
export function amountInWords(amount: number): string {
  // Rounded before the split: 1.999 becomes 200 paise, thus two rupees, and not one rupee and 100
  // paise.
  const paise = Math.round(Math.abs(amount) * 100);
  const rupees = `Rupees ${wholeInWords(Math.floor(paise / 100)) || 'Zero'}`;
  const rest = paise % 100 ? ` and ${wholeInWords(paise % 100)} Paise` : '';
  return `${amount < 0 ? 'Minus ' : ''}${rupees}${rest} Only`;
}

function wholeInWords(number: number): string {
  for (const [size, name] of STEPS) {
    if (number < size) continue;
    // 1205019 gives 12 Lakh and leaves 5019, which gives Five Thousand and leaves Nineteen. A
    // remainder of 0 is an empty text and drops out.
    return [wholeInWords(Math.floor(number / size)), name, wholeInWords(number % size)]
      .filter(Boolean)
      .join(' ');
  }
  if (number < 20) return ONES[number] ?? '';
  return [TENS[Math.floor(number / 10)], ONES[number % 10]].filter(Boolean).join(' ');
}
