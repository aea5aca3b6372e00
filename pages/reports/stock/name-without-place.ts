/** Where the place stands over the parties, their names needn't end with it. */
export function nameWithoutPlace(name: string, place: string): string {
  const ending = `, ${place.toUpperCase()}`;
  return place && name.toUpperCase().endsWith(ending) ? name.slice(0, -ending.length).trim() : name;
}
