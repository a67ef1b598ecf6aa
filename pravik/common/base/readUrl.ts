/** An address with its parts; null for what is none. Browsers of the last years do the same by names that older ones lack. */
export function readUrl(address: string, base?: string): URL | null {
  try {
    return new URL(address, base);
  } catch {
    return null;
  }
}
