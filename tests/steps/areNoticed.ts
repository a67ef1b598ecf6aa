/**
 * Where two people have different documents, their editors notice it by these, and go on with one of them. Told with a
 * finding, it says whether anybody would be left with what it shows.
 */
export const areNoticed = (members: readonly { readonly fingerprint: string }[]): string =>
  new Set(members.map(({ fingerprint }) => fingerprint)).size > 1 ? 'noticed' : 'unnoticed';
