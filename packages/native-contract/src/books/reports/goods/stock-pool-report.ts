import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { lineText } from '../../text-up-to';
import { periodQuery } from '../report-query';

/** A statement whose columns the books decide; each row has a value for every one. */
export interface StockPoolReport<Row extends StockPoolRow = StockPoolRow> {
  columns: StockPoolColumn[];
  rows: Row[];
  /** What explains the figures. */
  notes: string[];
  /** Which date the figures follow. */
  date_basis: string;
  quantity_unit: string;
}

export interface StockPoolColumn {
  key: string;
  label: string;
  numeric: boolean;
}

/** More than what is named here stands under the keys of the columns. */
export interface StockPoolRow {
  item_id: string;
  item_name: string;
}

export interface GodownBoardRow extends StockPoolRow {
  product_name: string;
  packing_label: string;
  /** Empty for stock in no godown. */
  location_name: string;
  quantity: number;
  /** In litres or kilograms. */
  bulk_quantity: number;
  case_quantity: number;
}

/** The stock in every godown at the beginning of the day. */
export const getGodownBoard = endpoint('GET', '/api/zarvo/stock-reports/godown', {
  query: z.object({
    as_on_date: z.iso.date(),
    location: z._default(lineText, ''),
    category_id: z._default(lineText, ''),
  }),
}).answers<{ data: StockPoolReport<GodownBoardRow> }>();

/** Sentences on stock that is in neither pool at the end of the period, which no register of a pool has. */
export const getStockOutsidePools = endpoint('GET', '/api/zarvo/stock-reports/outside-pools', {
  query: z.object({ ...periodQuery, category: z.optional(z.string()) }),
}).answers<{ data: { notes: string[] } }>();

/** One pool of an item over a period: closing = total − outward − transfer_out. */
export interface PoolMovementRow extends StockPoolRow {
  register_page: string;
  technical_name: string;
  opening: number;
  inward: number;
  transfer_in: number;
  total: number;
  outward: number;
  transfer_out: number;
  closing: number;
}

/** How each item went through the wholesale or the retail pool. */
export const getPoolMovement = endpoint('GET', '/api/zarvo/stock-reports/fertilizer-pools', {
  query: z.object({
    ...periodQuery,
    /** Every fertiliser without it. */
    category_id: z._default(lineText, ''),
    channel: z.enum(['wholesale', 'retail']),
    unit: z.enum(['units', 'tonnes']),
    order_by: z.enum(['item', 'page']),
  }),
}).answers<{ data: StockPoolReport<PoolMovementRow> }>();
