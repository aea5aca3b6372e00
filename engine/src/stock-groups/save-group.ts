/*
 * Saves and deletes the fields that all packings of a group share, and leaves the packings
 * themselves to save-items. Typed fields are normalized, checked and turned into a row before
 * anything is stored in the group; its packings follow, since they need the group's id and its
 * current name.
 */
import type {
  StockGroup,
  StockGroupBody,
  StockGroupFields,
} from '@zarvo/native-contract/books/stock-groups/stock-groups';
import type { BooksDatabase } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { unknownRateProblem } from '@zarvo/values/gst-rates';
import { isHsnCode } from '@zarvo/values/hsn';
import { normalizeStockName, titleCaseItemName } from '@zarvo/values/item-name';
import { COMPANIES, listedName } from '../item-names/name-list';
import { listedTechnicalName } from '../item-names/technical-names';
import { listGstRates } from '../items/gst-rates';
import { keepCostOfRate } from '../opening-stock/keep-cost';
import type { Change } from '../writing/change';
import { findGroup } from './list-groups';
import { removeItem, savedItems, saveGroupItems } from './save-items';

const LONGEST_NAME = 60;

/** Saves what the packings share, and with it the packings that are named; returns the group's id. */
export function createGroup(change: Change, { items, ...typed }: StockGroupBody): string {
  // Lines marked for deletion do not count, so a new group starts with at least one packing.
  if (!items.some(item => !item.delete)) throw new Refusal(400, "Add the group's packings.");
  const id = change.insert('stock_groups', groupRow(change, typed));
  saveGroupItems(change, findGroup(change.database, id), items);
  return id;
}

export function updateGroup(change: Change, id: string, { items, ...typed }: StockGroupBody): void {
  const saved = findGroup(change.database, id);
  const row = groupRow(change, typed, saved);
  // A new rate affects every packing of the group, so all their ids are passed on. This runs
  // before the update, while the group still has its old rate.
  if (row.gst_rate !== saved.gst_rate) {
    keepCostOfRate(
      change,
      savedItems(change.database, id).map(item => item.id),
    );
  }
  change.update('stock_groups', id, row);
  // The group is read again, so that messages about its packings use the new name.
  saveGroupItems(change, findGroup(change.database, id), items);
}

export function removeGroup(change: Change, id: string): void {
  const { name } = findGroup(change.database, id);
  // Packings go before their group. One that is in use throws here, before the group's own row is
  // deleted.
  for (const item of savedItems(change.database, id)) {
    removeItem(change, item.id, titleCaseItemName(name, item.packing_label));
  }
  change.delete('stock_groups', id);
}

function groupRow(change: Change, typed: StockGroupFields, saved?: StockGroup) {
  const group = { ...typed, name: normalizeStockName(typed.name), hsn: typed.hsn.trim() };
  const problem = groupProblem(change.database, group, saved);
  if (problem) throw new Refusal(400, problem);
  // The two names are taken out of the row because the table holds ids in their place. They are
  // looked up after the check, so a refused group does not reach the name lists.
  const { company_name, technical_name, ...row } = group;
  return {
    ...row,
    sku: typed.sku.trim(),
    category: typed.category || null,
    company: listedName(change, COMPANIES, company_name),
    technical_name: listedTechnicalName(change, technical_name),
  };
}

/**
 * Gives the first problem found, or an empty string. Name length, HSN code and rate are tested
 * only where they differ from the saved group, so an old group with a name of 70 characters can
 * still have its category changed, while a new name may have 60 at most.
 */
function groupProblem(database: BooksDatabase, group: StockGroupFields, saved?: StockGroup): string {
  const { name, hsn, gst_rate } = group;
  if (!name) return 'Enter the group name.';
  if (name.length > LONGEST_NAME && name !== saved?.name) {
    return `A group name can have up to ${LONGEST_NAME} characters.`;
  }
  if (hsn && hsn !== saved?.hsn && !isHsnCode(hsn)) return 'An HSN code is 4, 6 or 8 digits.';
  if (gst_rate !== saved?.gst_rate && !listGstRates(database).includes(gst_rate)) {
    return unknownRateProblem(gst_rate);
  }
  return '';
}
