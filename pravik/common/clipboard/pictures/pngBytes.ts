/** The file that an address holds; null for what is no such picture. */
export function pngBytes(address: string | null | undefined): Uint8Array<ArrayBuffer> | null {
  const data = /^data:image\/png;base64,(.+)$/.exec(address ?? '')?.[1];
  return data ? Uint8Array.from(atob(data), (letter) => letter.charCodeAt(0)) : null;
}
