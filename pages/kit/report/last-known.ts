/** Works something out anew only when it is asked about another one than the last time. */
export function lastKnown<Given, Made>(make: (given: Given) => Made): (given: Given) => Made {
  let last: { given: Given; made: Made } | undefined;
  return given => {
    const known = last?.given === given ? last : undefined;
    last = known ?? { given, made: make(given) };
    return last.made;
  };
}
