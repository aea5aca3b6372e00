// The books count in whole paise and thousandths; people and pages read rupees and units.

export function rupees(paise: number): number {
  return paise / 100;
}

export function units(quantityMilli: number): number {
  return quantityMilli / 1000;
}

export function paise(rupees: number): number {
  return Math.round(rupees * 100);
}

export function thousandths(units: number): number {
  return Math.round(units * 1000);
}
