import * as z from 'zod/mini';
import { endpoint, LIST_BYTES } from '../../endpoint';
import { dateOrEmpty } from '../document-fields';
import { itemLine } from '../items/items';
import { textUpTo } from '../text-up-to';

// A group is one product in all its packings; each packing is an item of its own.

const groupFields = z.object({
  sku: textUpTo(20),
  name: textUpTo(200),
  /** A name that isn't listed yet joins the list; empty for none. */
  company_name: textUpTo(200),
  technical_name: textUpTo(200),
  hsn: textUpTo(8),
  gst_rate: z.number('Choose the GST rate.').check(z.gte(0), z.lte(100)),
  /** Its id, or none. */
  category: z.string(),
  manufacturer_name: textUpTo(100),
  manufacturer_short_name: textUpTo(30),
  cib_registration_number: textUpTo(100),
  cib_registration_date: dateOrEmpty,
});

export type StockGroupFields = z.infer<typeof groupFields>;

export interface StockGroup extends StockGroupFields {
  id: string;
  /** The active ingredients of its technical name. */
  ingredients: string[];
  /** The number of its packings. */
  items: number;
}

const groupItem = z.extend(itemLine, {
  /** Left out for a new packing. */
  id: z.optional(z.string()),
  /** Removes a saved packing. */
  delete: z.optional(z.boolean()),
});

export type StockGroupItem = z.infer<typeof groupItem>;

/** Packings that aren't named stay as they are. */
const stockGroup = z.extend(groupFields, { items: z.array(groupItem).check(z.maxLength(1000)) });

export type StockGroupBody = z.infer<typeof stockGroup>;

/** By name. */
export const listStockGroups = endpoint('GET', '/api/zarvo/stock-groups').answers<{ data: StockGroup[] }>();

export const getStockGroup = endpoint('GET', '/api/zarvo/stock-groups/:id').answers<{ data: StockGroup }>();

export const createStockGroup = endpoint('POST', '/api/zarvo/stock-groups', {
  body: stockGroup,
  maxBodyBytes: LIST_BYTES,
}).answers<{
  data: StockGroup;
}>();
export const updateStockGroup = endpoint('PUT', '/api/zarvo/stock-groups/:id', {
  body: stockGroup,
  maxBodyBytes: LIST_BYTES,
}).answers<{
  data: StockGroup;
}>();

/** Refused while one of its packings is in use. */
export const removeStockGroup = endpoint('DELETE', '/api/zarvo/stock-groups/:id').answers();
