/** The one area of a party in all reports; parties without any stand together under "". */
export function areaLabel(account: { area: string; city: string }): string {
  return (account.area.trim() || account.city.trim()).toUpperCase();
}
