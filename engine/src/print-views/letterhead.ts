import { licenceFieldLabels } from '@zarvo/values/licences';
import type { Company } from '../company/particulars';
import {
  type Block,
  BOUND,
  beside,
  linesBlock,
  PAGE_WIDTH,
  RULE,
  stack,
  textBlock,
  wrapText,
} from './text-grid';

const TITLE_WIDTH = 36;
const SHOP_WIDTH = PAGE_WIDTH - TITLE_WIDTH - 1;
/** The name is set this much larger. */
const NAME_SCALE = 1.75;

/** The shop with its numbers and licences; beside it what the paper is, and which copy. */
export function letterhead(company: Company, title: string, notes: readonly string[]): Block {
  const value = (key: string) => company.get(key)?.trim() ?? '';
  const names = wrapText(value('name'), Math.floor(SHOP_WIDTH / NAME_SCALE));
  const name = linesBlock(names, 'name');
  const pincode = value('pincode') && [value('place'), '-', value('pincode')].join(BOUND);
  const address = [value('address_1'), value('address_2'), pincode || value('place'), value('address_3')];
  const details = [
    [...address, value('state')].filter(Boolean).join(', '),
    labelled({ GSTIN: value('gstin'), Phone: phones(company), 'E-mail': value('email') }),
    labelled(
      Object.fromEntries(Object.entries(licenceFieldLabels).map(([key, label]) => [label, value(key)])),
    ),
  ];
  const shop = stack([
    { ...name, lines: names.length * 2 },
    linesBlock(details.filter(Boolean).flatMap(line => wrapText(line, SHOP_WIDTH))),
  ]);
  const kind = stack([{ ...linesBlock([title], 'figure net'), lines: 1.5 }, linesBlock(notes, 'figure')]);
  return stack([
    beside([
      { width: SHOP_WIDTH, block: shop },
      { width: TITLE_WIDTH, block: kind },
    ]),
    RULE,
  ]);
}

/** For further pages of the same document. */
export function shortHeading(company: Company, title: string, notes: readonly string[]): Block {
  const text = `${company.get('name') ?? ''} · ${title}`;
  return stack([
    beside([
      { width: SHOP_WIDTH, block: textBlock(text, SHOP_WIDTH, 'strong') },
      { width: TITLE_WIDTH, block: linesBlock(notes, 'figure') },
    ]),
    RULE,
  ]);
}

/** Where one page isn't all: whoever holds it asks for the others. */
export function pageNote(page: number, pages: number): string {
  return pages > 1 ? `Page ${page} of ${pages}` : '';
}

function phones(company: Company): string {
  const numbers = ['mobile', 'office_phone', 'other_phone'].map(key => company.get(key)?.trim());
  return numbers.filter(Boolean).join(', ');
}

/** "GSTIN 37… · Phone 98…", without what is empty. No line ends between a label and what it stands for. */
export function labelled(values: Readonly<Record<string, string>>): string {
  return Object.entries(values)
    .filter(([, value]) => value)
    .map(([label, value]) => `${label.replaceAll(' ', BOUND)}${BOUND}${value}`)
    .join(' · ');
}

/** The place to sign, for the shop. */
export function signature(company: Company, width: number): Block {
  const name = wrapText(`For ${company.get('name') ?? ''}`, width);
  return linesBlock([...name, '', '', 'Authorised signatory'], 'figure');
}
