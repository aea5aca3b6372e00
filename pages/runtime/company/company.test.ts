/*
 * Checks how particulars become a company and how a build record becomes the line that names it.
 */
import { expect, test } from 'vitest';
import { companyInfo } from './company-info';
import { versionText } from './version';

test('of two particulars with one key the later holds; the year is named by its two ends', () => {
  const company = companyInfo([
    { key: 'name', value: 'Old' },
    { key: 'name', value: 'Sri Rama' },
    { key: 'fy_start_date', value: '2025-04-01 00:00:00' },
    { key: 'fy_end_date', value: '2026-03-31' },
  ]);
  // No place was given, so it is empty text; the time after the start date plays no part in the
  // year.
  expect(company).toMatchObject({ name: 'Sri Rama', place: '', financialYear: '25-26' });
  expect(companyInfo([]).financialYear).toBe('');
});

const build = { product: 'desktop', version: '1.4.2', commit: 'a1b2c3d-dirty', schema: '41' };

// The `-dirty` ending is set aside when builds are compared, so the first row names no separate
// UI. Empty parts drop out with their separators.
test.each([
  [build, 'a1b2c3d', 'Zarvo Desktop 1.4.2 · build a1b2c3d-dirty · schema 41'],
  [build, '5c1e7a9', 'Zarvo Desktop 1.4.2 · build a1b2c3d-dirty · schema 41 · UI 5c1e7a9'],
  [{ ...build, product: 'web', commit: '', schema: '' }, '', 'Zarvo 1.4.2'],
])('%o with the pages %s reads "%s"', (record, pages, text) => {
  expect(versionText(record, pages)).toBe(text);
});
