/** Puts a record into its place in a list, of which it is the last one then. Other ways to shorten a list take longer. */
export function putLast<T>(list: T[], index: number, record: T): void {
  if (list.length > index + 1) list.length = index + 1;
  list[index] = record;
}
