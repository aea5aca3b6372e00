/*
 * Holds the rules of the stock group form apart from its screen. A saved group is turned into form
 * texts, compared with what is typed, checked, and at last turned into the request body. The
 * checks return sentences tied to a field or a cell instead of throwing, and several of them
 * accept a value that is unchanged since it was saved. Building the body checks nothing, so
 * validation has to come first.
 */
import type { DocumentBook } from '@zarvo/native-contract/books/document-books/document-books';
import type { ItemCategory } from '@zarvo/native-contract/books/items/items';
import type { Packing } from '@zarvo/native-contract/books/packings/packings';
import type {
  StockGroup,
  StockGroupBody,
  StockGroupItem,
} from '@zarvo/native-contract/books/stock-groups/stock-groups';
import { isoDate } from '@zarvo/values/format';
import { unknownRateProblem } from '@zarvo/values/gst-rates';
import { isHsnCode } from '@zarvo/values/hsn';
import { compactCode, normalizeStockName, titleCaseItemName } from '@zarvo/values/item-name';
import { checkItemPrices } from '@zarvo/values/item-prices';
import { itemLineOf } from '../item-line';
import { type GroupPackingRow, isPackingChanged, keptPackingRows } from './packing-rows';
import { parseRegistrationDate } from './registration-date';

/** What the packings of a group share, as the form holds it. */
export interface GroupFormValues {
  sku: string;
  name: string;
  company_name: string;
  technical_name: string;
  hsn: string;
  gst_rate: string;
  category: string;
  manufacturer_name: string;
  manufacturer_short_name: string;
  cib_registration_number: string;
  /** The date as YYYY-MM-DD or empty; as it was typed while that is no date. */
  cib_registration_date: string;
}

export type GroupField = keyof GroupFormValues;

export const blankGroup: GroupFormValues = {
  sku: '',
  name: '',
  company_name: '',
  technical_name: '',
  hsn: '',
  gst_rate: '',
  category: '',
  manufacturer_name: '',
  manufacturer_short_name: '',
  cib_registration_number: '',
  cib_registration_date: '',
};

/**
 * Measured on the normalized name, so surplus spaces don't use it up.
 */
export const LONGEST_GROUP_NAME = 60;

/**
 * The id, ingredients and items are taken out so that just the header's texts remain; the
 * comparison below trims each value and would fail on a list. A rate of 0 becomes "0", which still
 * counts as chosen, and a date with a time keeps its first ten characters.
 */
export function groupFormValues({ id, ingredients, items, ...group }: StockGroup): GroupFormValues {
  return {
    ...group,
    gst_rate: String(group.gst_rate),
    cib_registration_date: group.cib_registration_date.slice(0, 10),
  };
}

/**
 * Spaces at the ends are no change. A typed field that the saved values lack counts as changed.
 */
export function isGroupHeaderChanged(typed: GroupFormValues, saved: GroupFormValues): boolean {
  const savedTexts = new Map(Object.entries(saved));
  return Object.entries(typed).some(([field, text]) => text.trim() !== savedTexts.get(field)?.trim());
}

/** A sentence for the user, and the field or the row that it is about. */
export interface GroupFormProblem {
  message: string;
  /**
   * Set for a problem of the header. One of a packing has row and column instead, and the missing
   * packings have none of the three.
   */
  field?: GroupField;
  row?: string;
  column?: keyof GroupPackingRow;
}

export interface GroupForm {
  values: GroupFormValues;
  /** The group's saved values; missing for a new group. */
  saved?: GroupFormValues | undefined;
  rows: readonly GroupPackingRow[];
}

export interface GroupLists {
  /**
   * When this is empty, the rate isn't checked against it; the same goes for the packings.
   */
  rates: readonly number[];
  packings: readonly Packing[];
  categories: CategoryChoice;
}

export interface CategoryChoice {
  /** The categories that the shop's sale books bill. */
  sold: readonly ItemCategory[];
  /** The categories that no sale book bills: their products can't be sold yet. */
  unsold: readonly ItemCategory[];
  /** A product must have a category, since bills offer it by that. */
  isNeeded: boolean;
}

export function categoryChoice(
  categories: readonly ItemCategory[],
  books: readonly Pick<DocumentBook, 'invoice_type' | 'item_categories'>[],
): CategoryChoice {
  // Without a sale book nothing is sold, so all categories are unsold and none is needed.
  const selling = books.filter(({ invoice_type }) => invoice_type === 'SIN');
  // A book without categories sells those of all.
  const isSold = ({ id }: ItemCategory) =>
    selling.some(({ item_categories: sold }) => sold.length === 0 || sold.includes(id));
  return {
    sold: categories.filter(isSold),
    unsold: categories.filter(category => !isSold(category)),
    isNeeded: selling.some(({ item_categories }) => item_categories.length > 0),
  };
}

/** Why the group can't be saved, in the order of the form. What was wrong before may stay as it is. */
export function validateStockGroup(form: GroupForm, lists: GroupLists): GroupFormProblem[] {
  // With no packing left, the message depends on whether the group exists: a saved one is to be
  // deleted elsewhere, a new one still needs its first packing.
  const kept = keptPackingRows(form.rows);
  if (kept.length > 0) {
    return [...headerProblems(form, lists), ...rowProblems(form, kept, lists), ...codeProblems(kept)];
  }
  const message = form.saved
    ? 'A group keeps at least one packing; delete the group from the group list instead.'
    : "Add the group's packings (F9).";
  return [...headerProblems(form, lists), { message }];
}

function headerProblems({ values, saved }: GroupForm, lists: GroupLists): GroupFormProblem[] {
  const { rates, categories } = lists;
  const problems: GroupFormProblem[] = [];
  const refuse = (field: GroupField, message: string) => problems.push({ field, message });
  // For a new group the saved side is undefined, so each field counts as changed and is checked.
  const isChanged = (field: GroupField) => values[field].trim() !== saved?.[field].trim();

  // The name is checked even if unchanged, since an empty or overlong one is refused for saved
  // groups too.
  const name = normalizeStockName(values.name);
  if (!name) refuse('name', 'Enter the group name.');
  else if (name.length > LONGEST_GROUP_NAME) {
    refuse('name', `A group name can have up to ${LONGEST_GROUP_NAME} characters.`);
  }
  // Asked of new groups alone, so one that was saved without a category can still be edited.
  if (!saved && categories.isNeeded && !values.category) {
    refuse('category', 'Choose the category: each kind of bill sells its own.');
  }
  const hsn = values.hsn.trim();
  if (hsn && isChanged('hsn') && !isHsnCode(hsn)) {
    refuse('hsn', 'An HSN code is 4, 6 or 8 digits.');
  }
  // The parser gives a text or an object with an error, such as for 31/02/2024. The error matters
  // only if the date was changed.
  const date = parseRegistrationDate(values.cib_registration_date, isoDate(new Date()));
  if (isChanged('cib_registration_date') && typeof date !== 'string') {
    refuse('cib_registration_date', date.error);
  }
  const rate = values.gst_rate;
  if (!rate) refuse('gst_rate', 'Choose the GST rate.');
  else if (isChanged('gst_rate') && rates.length > 0 && !rates.includes(Number(rate))) {
    refuse('gst_rate', unknownRateProblem(Number(rate)));
  }
  return problems;
}

function rowProblems(
  { values }: GroupForm,
  kept: readonly GroupPackingRow[],
  { packings }: GroupLists,
): GroupFormProblem[] {
  const problems: GroupFormProblem[] = [];
  // Codes of the rows gone through so far, so the later of two equal packings gets the message and
  // the first doesn't.
  const met = new Set<string>();
  const listed = new Set(packings.map(packing => compactCode(packing.label)));
  const groupName = normalizeStockName(values.name);
  for (const row of kept) {
    const { key, saved } = row;
    const label = row.packing_label.trim();
    const item = titleCaseItemName(groupName, label) || 'A new packing';
    // An empty message adds nothing, which lets the price check's result be passed in directly.
    const refuse = (message: string, column: keyof GroupPackingRow) =>
      message && problems.push({ row: key, column, message });

    const code = compactCode(label);
    // A new row compares with an empty code, so whatever packing it has is new. A saved row that
    // is merely respelled, "5 ltr" for "5LTR", is not.
    const isNew = code !== compactCode(saved?.packing_label ?? '');
    // The branches exclude each other: a row gets at most one problem about its packing. An empty
    // one passes if it was saved empty.
    if (!label) {
      if (!saved || saved.packing_label) refuse(`${item}: choose the packing.`, 'packing_label');
    } else if (met.has(code)) {
      refuse(`${label} is listed twice: a group has one item per packing.`, 'packing_label');
    } else if (isNew && listed.size > 0 && !listed.has(code)) {
      refuse(`${label} is not in the packing list (Setup Stock B).`, 'packing_label');
    }
    if (code) met.add(code);
    // A saved packing that never had a code may stay without; one that had a code can't lose it.
    if (!row.sku.trim() && (!saved || saved.sku)) refuse(`${item}: enter the item code.`, 'sku');
    refuse(checkItemPrices(item, row, saved), 'sale_price');
  }
  return problems;
}

function codeProblems(kept: readonly GroupPackingRow[]): GroupFormProblem[] {
  const met = new Set<string>();
  // Codes are compared in capitals: after "ab1", a new "AB1" is refused in its own spelling. Empty
  // codes never enter the set, and a row that still has its saved code isn't blamed.
  return kept.flatMap(({ key, sku, saved }) => {
    const code = sku.trim();
    const isTwice = met.has(code.toUpperCase());
    if (code) met.add(code.toUpperCase());
    if (!isTwice || code === saved?.sku.trim()) return [];
    return [{ row: key, column: 'sku', message: `Code ${code} is given to two packings.` }];
  });
}

/** What the engine is asked to save. It names only the packings that are new, changed or removed. */
export function buildStockGroupBody({ values, rows }: GroupForm): StockGroupBody {
  // The id tells a change from an addition, so a new row goes without one. Spreading false adds no
  // key, hence "delete" appears on removed rows alone.
  const items = rows.filter(isPackingChanged).map((row): StockGroupItem => {
    const line = itemLineOf(row);
    return row.saved ? { ...line, id: row.saved.id, ...(row.deleted && { delete: true }) } : line;
  });
  // The spread has to come first, as the cleaned fields below replace the typed ones. An empty
  // rate would become 0 here, which is why validation refuses it before.
  return {
    ...values,
    sku: values.sku.trim(),
    name: normalizeStockName(values.name),
    company_name: normalizeStockName(values.company_name),
    technical_name: normalizeStockName(values.technical_name),
    hsn: values.hsn.trim(),
    gst_rate: Number(values.gst_rate),
    items,
  };
}
