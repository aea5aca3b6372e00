/*
 * Sets out how four stock registers differ, each as one object that the shared register screen and
 * its paper layout read. The screen calls `ask` with the period, the category and a part of the
 * rows, and the answers share one row shape, so a single model can build them all. Column titles
 * come in pairs for screen and paper, while the headings on paper are worked out from the
 * category's name and the company's particulars.
 */
import {
  getAppendixB,
  getFormN,
  getRetailStockRegister,
  getStockRegister,
  type RegisterItem as ItemInBooks,
  type RegisterPart,
} from '@zarvo/native-contract/books/reports/stock/stock-registers';
import type { ShownQuery } from '~/kit/report/report-answer';
import { booksQuery } from '~/runtime/books/call-books';
import { heldLicences, isFertiliserCategory, isPesticideCategory } from '../licence-lines';
import type { StockFigureKey } from '../stock-choices';
import type { RegisterItem } from './model';
import type { RegisterTextKey, StockRegisterSearch } from './route';
import { appendixBItemHeading, crNumberLine, FORM_N_HEADINGS, registerTitleCase } from './statutory-texts';

/**
 * `category` is left out when none is chosen, and `third` says which part of the rows is wanted,
 * since the screen reads a long register in several requests.
 */
interface RegisterQuery {
  start_date: string;
  end_date: string;
  category?: string;
  third: RegisterPart;
}

/**
 * A key that is left out is a column the register doesn't have. The screen tests for `outward`
 * with `in`, so a key set to undefined would still count as there.
 */
type Titles<Key extends string> = Partial<Record<Key, readonly [screen: string, paper: string]>>;

/** What makes one of the statutory registers; the law gives its words on paper. */
export interface StockRegisterConfig {
  title: string;
  help: string;
  /**
   * Gets the whole search beside the query, so that a register can send choices of its own; of
   * those here only Appendix B does.
   */
  ask(query: RegisterQuery, search: StockRegisterSearch): ShownQuery<{ data: { rows: ItemInBooks[] } }>;
  /** Tells the categories that the register begins with; all of them without it. */
  isOwnCategory?(name: string): boolean;
  /** The titles of the figures, in the order of the columns. */
  figures: Titles<StockFigureKey>;
  texts: Titles<RegisterTextKey>;
  /** The title on paper for a category's name, which is empty for all. */
  printTitle(category: string): string;
  subtitles(category: string): readonly string[];
  printLines(
    category: string,
    company: ReadonlyMap<string, string>,
  ): readonly { label: string; value?: string }[];
  /** The register has the choices of Appendix B, or that of the order. */
  choices?: 'appendix' | 'order';
  /** Paper has the texts before the figures, in boxes. */
  textsFirst?: boolean;
  /**
   * The screen then pins two columns instead of one.
   */
  serial?: boolean;
  /** Only what is in the retail pool is listed: a remark tells what is in none. */
  ofPool?: boolean;
  itemTotals?: boolean;
  blankZero?: boolean;
  /** The heading of an item on paper; its name without this function. */
  itemHeading?(item: RegisterItem, printedPosition: number, search: StockRegisterSearch): string;
}

export const appendixBConfig: StockRegisterConfig = {
  title: 'Appendix B Register',
  help: 'The register that is kept insecticide by insecticide: each item with its registration number and manufacturer, every receipt with supplier, batch, dates and bill, every sale with its bill number, and the balance. Summary gathers what a day sold of a batch on one line, Detailed lists each sale bill. Technical name keeps only the items that have one, in its order. Page per item starts each insecticide on a new printed page.',
  // The choice is turned round for the server: `detail` false sends `summary: true`. `technical`
  // is sent as well, though the model filters and sorts by it again.
  ask: (query, { detail, technical }) =>
    booksQuery(getAppendixB, { query: { ...query, summary: !detail, with_technical: technical } }),
  isOwnCategory: isPesticideCategory,
  figures: {
    opening: ['Bf.', 'Bf, if any'],
    inward: ['Received', 'Received'],
    total: ['Total', 'TOTAL'],
    outward: ['Sold', 'Sold/ distributed'],
    closing: ['Balance', 'Balance'],
  },
  texts: {
    manufacturer: ['Manufacturer', 'Name of the manufacturer from whom received'],
    party: ['Supplier', 'Name of Supplier/distributor, if any, through whom received'],
    batch: ['Batch', 'Batch No.'],
    manufactured: ['Mfg.', 'Date of Manufacture'],
    expiry: ['Expiry', 'Date of expiry'],
    reference: ['Invoice', 'Invoice details, number, date and quantity vide which supply received'],
    saleReference: [
      'Sold on bill',
      'Bill Number (name and address to whom sold/distributed), date and quantity sold/distributed',
    ],
    remarks: ['Remarks', 'Remarks'],
  },
  printTitle: () => 'APPENDIX-B',
  subtitles: () => [
    'REGISTER FOR SALE/DISTRIBUTION OF INSECTICIDES (TECHNICAL AND FORMULATION)',
    '(INCLUDING INSECTICIDES USED IN COMMERCIAL PEST CONTROL OPERATIONS)',
    '(RECORD TO BE MAINTAINED INSECTICIDE-WISE)',
    '[See Sub Rule (2) of Rule 15]',
  ],
  // A company without a pesticide licence number gets no line at all, rather than a label with
  // nothing after it.
  printLines: (_, company) => {
    const { pesticide } = heldLicences(company);
    return pesticide ? [{ label: `P.L.No. : ${pesticide}` }] : [];
  },
  choices: 'appendix',
  textsFirst: true,
  serial: true,
  itemHeading: appendixBItemHeading,
};

export const formNConfig: StockRegisterConfig = {
  title: 'Form N Stock Register',
  help: "Each item has an opening line and one line a day: purchases and sales returns received, sales and purchase returns issued, and the balance, with the supplier and bill of the day's purchase. On paper each item closes with what it received and issued.",
  ask: query => booksQuery(getFormN, { query }),
  // The second argument is false here and in the retail register but true in the plain stock
  // register, so mind it when copying a line between them.
  isOwnCategory: name => isFertiliserCategory(name, false),
  figures: {
    opening: ['Opening', 'Op.Qty'],
    inward: ['Received', 'Pur.Qty'],
    total: ['Total', 'Tot.Pur'],
    outward: ['Issued', 'Sal.Qty'],
    closing: ['Closing', 'Cl.Qty'],
  },
  texts: {
    batch: ['Batch', 'Batno.'],
    party: ['Supplier', 'Supplier Name'],
    reference: ['Bill / date', 'Inv.No/Date'],
  },
  // For all categories the name is empty and the template begins with a space, which `trim` takes
  // off to leave 'Stock Register'.
  printTitle: category => `${registerTitleCase(category)} Stock Register`.trim(),
  // Takes just the first two of the headings that the stock and retail registers use whole for a
  // fertiliser category.
  subtitles: () => FORM_N_HEADINGS.slice(0, 2),
  printLines: (_, company) => crNumberLine(company),
  itemTotals: true,
};

/**
 * Has no `isOwnCategory`, so it begins with all categories, and its headings depend on the one
 * that is then chosen.
 */
export const stockRegisterConfig: StockRegisterConfig = {
  title: 'Stock Register',
  help: "Each item has its opening, every purchase and sales return with supplier or customer, bill, batch and dates, each day's sales, and the running balance. The order by company puts each manufacturer's items under a heading. Fertilisers and nutrients print with the heading of Form N.",
  ask: query => booksQuery(getStockRegister, { query }),
  figures: {
    opening: ['Opening', 'Opst'],
    inward: ['Inward', 'Inward'],
    total: ['Total', 'Total'],
    outward: ['Outward', 'Outward'],
    closing: ['Closing', 'Clstk'],
  },
  texts: {
    party: ['Supplier / customer', 'Supplier'],
    reference: ['Bill', 'Inv.No.'],
    batch: ['Batch', 'Batch No.'],
    manufactured: ['Mfg.', 'Mfg.Date'],
    expiry: ['Expiry', 'Exp.Date'],
  },
  // 'Seeds' gives 'SEEDS - STOCK REGISTER'; the empty name is handled apart so that no dash stands
  // in front.
  printTitle: category => (category ? `${category.toUpperCase()} - STOCK REGISTER` : 'STOCK REGISTER'),
  subtitles: category => (isFertiliserCategory(category, true) ? FORM_N_HEADINGS : []),
  // Has to make the same test as `subtitles`, or the CR number and the heading of Form N could
  // appear one without the other.
  printLines: (category, company) => (isFertiliserCategory(category, true) ? crNumberLine(company) : []),
  choices: 'order',
};

/**
 * Splits what moved into purchases, sales and the returns of each, where the other registers have
 * one column in and one out. As it has no `outward` key, the screen works out a damage note for
 * it.
 */
export const retailStockRegisterConfig: StockRegisterConfig = {
  title: 'Retail Stock Register',
  help: "Only what is in the retail pool: each item has its opening there, every purchase and sales return with batch, dates, supplier and bill, transfers from and to the wholesale pool, each day's retail sales, and the running balance. Fertilisers print with the heading of Form N.",
  ask: query => booksQuery(getRetailStockRegister, { query }),
  figures: {
    opening: ['Opening', 'Op.Qty'],
    purchases: ['Purchases', 'Pur.Qty'],
    salesReturns: ['Sales ret.', 'Sal.Ret'],
    total: ['Total', 'Tot.Pur'],
    sales: ['Sales', 'Sal.Qty'],
    purchaseReturns: ['Pur. ret.', 'Pur.Ret'],
    closing: ['Closing', 'Cl.Qty'],
  },
  texts: {
    batch: ['Batch', 'Batno.'],
    manufactured: ['Mfg.', 'Mfg.Dt'],
    expiry: ['Expiry', 'Exp.Dt'],
    party: ['Supplier / customer', 'Supplier Name'],
    reference: ['Bill / date', 'Inv.No/Date'],
  },
  printTitle: category =>
    category ? `${registerTitleCase(category)} Stock Register` : 'Retail Stock Register',
  ofPool: true,
  subtitles: category => (isFertiliserCategory(category, false) ? FORM_N_HEADINGS : []),
  printLines: (category, company) => (isFertiliserCategory(category, false) ? crNumberLine(company) : []),
  blankZero: true,
};
