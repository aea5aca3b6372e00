/** Units and cases of goods that came or went, for another quantity of the same. */
export function countsOf(
  { quantity_change, case_quantity }: { quantity_change: number; case_quantity: number },
  quantity: number,
) {
  return {
    quantity_change: quantity,
    case_quantity: Math.round((case_quantity * quantity) / quantity_change),
  };
}
