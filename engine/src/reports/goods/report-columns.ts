/*
 * Builds column descriptions for stock reports; text and figure differ only in the numeric flag.
 */
import type { StockPoolColumn } from '@zarvo/native-contract/books/reports/goods/stock-pool-report';

export function text(key: string, label: string): StockPoolColumn {
  return { key, label, numeric: false };
}

export function figure(key: string, label: string): StockPoolColumn {
  return { key, label, numeric: true };
}
