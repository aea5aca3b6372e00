import { asLetters, lineText, type TextLine } from '../page/text-lines';
import { segments } from './segments';

const OTHER_PAPER = /\b(credit\W*note|delivery\W*challan)\b/i;
/** "Original Invoice No. 12", "This is not a tax invoice" */
const NO_INVOICE = /\b(against|original invoice|ref|not)\b/i;
/** A title has no value behind it. */
const LABEL = /[\d:]|\b(no|number|date|dt)\b/i;

/** What the paper calls itself where that is no bill: "CREDIT NOTE"; empty for a bill. */
export function otherPaper(above: TextLine[]): string {
  const lines = above.map(line => segments(line).map(words => asLetters(lineText({ words }))));
  const place = lines.findIndex(texts => texts.some(text => OTHER_PAPER.test(text) && !LABEL.test(text)));
  const isInvoice = (text: string) => /invoice/i.test(text) && !NO_INVOICE.test(text);
  // A bill names the challan of its goods in a field, beside or under its own number.
  const title = lines.flat().some(text => isInvoice(text) && !LABEL.test(text));
  if (
    title ||
    lines
      .slice(0, place + 1)
      .flat()
      .some(isInvoice)
  )
    return '';
  const named = lines[place]?.find(text => OTHER_PAPER.test(text)) ?? '';
  return OTHER_PAPER.exec(named)?.[0].toUpperCase() ?? '';
}
