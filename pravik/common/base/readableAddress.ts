/** The address of a file with the letters for which files have numbers. */
export function readableAddress(address: string): string {
  try {
    return decodeURI(address).replace(/^file:\/\/\//i, '');
  } catch {
    return address.replace(/^file:\/\/\//i, '').replaceAll('%20', ' ');
  }
}
