import { asLetters, lineText, type TextLine } from '../page/text-lines';
import { segments } from './segments';

const OTHER_PAPER = /\b(credit\W*note|delivery\W*challan)\b/i;
/** What only a bill says of itself: not "Bill to", nor "Original Invoice No. 12" or "This is not a tax invoice". */
const BILL = /^(?!.*\b(against|original (invoice|bill)|ref|not)\b).*(invoice|\bbill\b(?!\W*to\b))/i;
/** A title has no value behind it. */
const LABEL = /[\d:]|\b(no|number|date|dt)\b/i;

/** What the paper calls itself where that is no bill: "CREDIT NOTE"; empty for a bill. */
export function otherPaper(above: TextLine[]): string {
  const lines = above.map(line => segments(line).map(words => asLetters(lineText({ words }))));
  const isTitle = (text: string) => OTHER_PAPER.test(text) && !LABEL.test(text);
  const place = lines.findIndex(texts => texts.some(isTitle));
  // A bill names the challan of its goods in a field, beside or under its own number.
  const before = lines.slice(0, place + 1).flat();
  const titles = lines.flat().filter(text => !LABEL.test(text));
  if ([...before, ...titles].some(text => BILL.test(text))) return '';
  const [title = ''] = lines[place]?.filter(isTitle) ?? [];
  return OTHER_PAPER.exec(title)?.[0].toUpperCase() ?? '';
}
