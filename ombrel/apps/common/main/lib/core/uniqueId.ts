let last = 0;

/** A prefix with a number that no other id of the page has. */
export function uniqueId(prefix = ''): string {
  last += 1;
  return `${prefix}${last}`;
}
