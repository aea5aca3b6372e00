/**
 * Works something out once for each object, and keeps it as long as the object lives. Lists from the books share the
 * rows that haven't changed, so that a save costs only the rows that have.
 */
export function onceEach<Given extends object, Made>(make: (given: Given) => Made): (given: Given) => Made {
  const made = new WeakMap<Given, { result: Made }>();
  return given => {
    const known = made.get(given) ?? { result: make(given) };
    made.set(given, known);
    return known.result;
  };
}
