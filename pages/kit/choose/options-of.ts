/** Records of the books as the options of a choice. */
export function optionsOf(
  records: readonly { id: string; name: string }[],
): { value: string; label: string }[] {
  return records.map(({ id, name }) => ({ value: id, label: name }));
}
