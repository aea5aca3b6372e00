import { heldLicences } from '../licence-lines';
import type { RegisterItem } from './model';
import type { StockRegisterSearch } from './route';

export const FORM_N_HEADINGS = [
  'F O R M - N',
  '[ See Clause 35 (1) (A) ]',
  'FORM FOR STOCK REGISTER TO BE MAINTAINED BY THE DEALERS / MANUFACTURER / POOL HANDLING AGENCY',
] as const;

/** A text with small letters behind its first ones: "BIO (LIQUID)/SOLID" becomes "Bio (Liquid)/Solid". */
export function registerTitleCase(text: string): string {
  return text
    .toLowerCase()
    .replace(/(^|[ (/-])(\p{L})/gu, (_, before, letter) => before + letter.toUpperCase());
}

export function crNumberLine(company: ReadonlyMap<string, string>) {
  const { fertiliser } = heldLicences(company);
  return fertiliser ? [{ label: '', value: `C.R. NO. : ${fertiliser}` }] : [];
}

const MONTHS = new Intl.DateTimeFormat('en-IN', { month: 'long', timeZone: 'UTC' });

/** A date as its month, such as "April - 2024"; what is no date stays as it was typed. */
export function formatMonthYear(text: string): string {
  const [, year, month] = /^(\d{4})-(\d{2})/.exec(text) ?? [];
  return year ? `${MONTHS.format(Date.UTC(Number(year), Number(month) - 1))} - ${year}` : text;
}

const GAP = ' '.repeat(6);

/** The three lines over each insecticide in the register of Appendix B. */
export function appendixBItemHeading(
  item: RegisterItem,
  printedPosition: number,
  { pages }: Pick<StockRegisterSearch, 'pages'>,
): string {
  const { technical, name, registration, registrationDate, manufacturerName, manufacturerCode } = item;
  const product = [technical.toUpperCase(), `[${name.toUpperCase()}]`].filter(Boolean).join(' ');
  const code = manufacturerCode && ` [${manufacturerCode.toUpperCase()}]`;
  const page = pages === 'numbered' ? printedPosition : item.page;
  return [
    `Particulars of the Insecticide : ${product}`,
    `Registration Number : ${registration.toUpperCase()}${GAP}Month and Year : ${formatMonthYear(registrationDate)}`,
    `Manufacture Name : ${manufacturerName.toUpperCase()}${code}${GAP}Page No : ${page}`,
  ].join('\n');
}
