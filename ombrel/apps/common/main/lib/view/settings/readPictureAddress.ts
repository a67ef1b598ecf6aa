import { readUrl } from '#pravik/common/base/readUrl.ts';

/** The address of a picture as it was typed, with what may not stand in one encoded; null for what is none. */
export function readPictureAddress(text: string): string | null {
  const address = readUrl(text.trim());
  return address && /^(https?|data):$/.test(address.protocol) ? address.href : null;
}
