import { expect, test } from 'vitest';
import { billWiseQuery } from './bill-wise/query';
import { parseBillWiseSearch } from './bill-wise/route';
import { companyTurnoverAmounts, companyTurnoverPartyKey } from './company-turnover/turnover';

test.each([
  ['sales', { type: 'returns', payment_mode: 'cash' }],
  ['purchases', { type: 'returns' }],
  ['daily', { payment_mode: 'cash' }],
] as const)('bills of the kind %s are asked for with %o', (kind, more) => {
  const search = parseBillWiseSearch({ returns: 'true', pay: 'cash', category: 'c1' });
  expect(billWiseQuery(kind, search, '2025-04-01', '2025-04-30')).toEqual({
    start_date: '2025-04-01',
    end_date: '2025-04-30',
    category: 'c1',
    lines: 'none',
    ...more,
  });
});

test('a customer without an account is known by name and place', () => {
  expect(companyTurnoverPartyKey({ party_id: 'p1', party_name: 'x' })).toBe('p1');
  expect(companyTurnoverPartyKey({ party_name: ' Ramesh', place: 'guntur ' })).toBe('name:RAMESH|GUNTUR');
});

test('turnover is sales less returns, to the paisa', () => {
  expect(companyTurnoverAmounts({ sales_amount: 0.3, return_amount: 0.1 })).toEqual({
    sale: 0.3,
    ret: 0.1,
    net: 0.2,
  });
  expect(companyTurnoverAmounts({ sales_amount: 'x' })).toEqual({ sale: 0, ret: 0, net: 0 });
});
