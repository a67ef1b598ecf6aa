import { Base64 } from '#pravik/common/base/codecs/Base64.ts';

/** The bytes that a data address holds; nothing for every other address. */
export function readDataUrl(address: string): Uint8Array | undefined {
  const comma = address.startsWith('data:') ? address.indexOf(',') : -1;
  if (comma < 0) return undefined;
  const data = address.slice(comma + 1);
  if (address.slice(0, comma).endsWith(';base64'))
    return Base64.decode(data.replaceAll('%2B', '+').replaceAll('%2F', '/'));
  try {
    return new TextEncoder().encode(decodeURIComponent(data));
  } catch {
    // A percent sign that stands for itself.
    return new TextEncoder().encode(data);
  }
}
