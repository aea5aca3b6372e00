import { roundAmount } from '@zarvo/bill-model/amounts';
import type { ItemLine } from '@zarvo/native-contract/books/items/items';
import type { EditRefusal } from '~/kit/edit-grid/column';

// What one packing of a product has of its own, as editable grids hold it.

export type ItemLineField = keyof ItemLine;

/** A record, so that the compiler asks for each new field: a change of one that lacks here isn't saved. */
const LINE_FIELDS: Record<ItemLineField, true> = {
  packing_label: true,
  sku: true,
  pieces_per_case: true,
  register_page: true,
  price: true,
  purchase_price: true,
  sale_price: true,
  alternate_sale_price: true,
  mrp: true,
};

export function isItemLineField(key: string): key is ItemLineField {
  return Object.hasOwn(LINE_FIELDS, key);
}

/** The fields of the line alone, in the form in which they are saved. */
export function itemLineOf(item: ItemLine): ItemLine {
  return {
    packing_label: item.packing_label,
    sku: item.sku.trim(),
    pieces_per_case: item.pieces_per_case,
    register_page: item.register_page.trim(),
    price: item.price,
    purchase_price: item.purchase_price,
    sale_price: item.sale_price,
    alternate_sale_price: item.alternate_sale_price,
    mrp: item.mrp,
  };
}

export function isItemLineChanged(line: ItemLine, saved: ItemLine): boolean {
  return Object.keys(LINE_FIELDS).some(field => isItemLineField(field) && line[field] !== saved[field]);
}

const HIGHEST_PRICE = 100_000_000;
export const MOST_PER_CASE = 100_000;

/** The amount that was typed into a cell, null for an empty text. */
export function parseMoneyCell(title: string, text: string): number | null | EditRefusal {
  const amount = parseFigureCell(title, text, HIGHEST_PRICE);
  return typeof amount === 'number' ? roundAmount(amount) : amount;
}

export function parseFigureCell(title: string, text: string, highest: number): number | null | EditRefusal {
  const digits = text.replaceAll(',', '').trim();
  if (!digits) return null;
  const figure = Number(digits);
  if (!Number.isFinite(figure) || figure < 0) return { error: `${title} must be a number of 0 or more.` };
  return figure > highest ? { error: `${title} is too large.` } : figure;
}
