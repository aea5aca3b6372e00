import { roundToPaise } from '@zarvo/values/rounding';

interface TurnoverRow {
  party_id?: string | null;
  party_name?: string | null;
  place?: string | null;
  sales_amount?: unknown;
  return_amount?: unknown;
}

/** The key of a bill's customer. Bills to customers without an account belong together by name and place. */
export function companyTurnoverPartyKey({ party_id, party_name, place }: TurnoverRow): string {
  const capitals = (text?: string | null) => (text ?? '').trim().toUpperCase();
  return party_id || `name:${capitals(party_name)}|${capitals(place)}`;
}

export function companyTurnoverAmounts(row: TurnoverRow): { sale: number; ret: number; net: number } {
  const sale = amount(row.sales_amount);
  const ret = amount(row.return_amount);
  return { sale, ret, net: roundToPaise(sale - ret) };
}

function amount(value: unknown): number {
  const number = Number(value ?? 0);
  return Number.isFinite(number) ? number : 0;
}
