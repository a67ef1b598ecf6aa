/** The bytes in a buffer that holds nothing else, as a transfer to another thread needs them. */
export function ownBytes(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  const { buffer } = bytes;
  const isOwn = buffer instanceof ArrayBuffer && buffer.byteLength === bytes.length;
  return isOwn ? (bytes as Uint8Array<ArrayBuffer>) : bytes.slice();
}

/** The bytes that a caller from another window handed over, or undefined when it is no byte data. */
export function bytesOf(value: unknown): Uint8Array | undefined {
  if (ArrayBuffer.isView(value)) return new Uint8Array(value.buffer, value.byteOffset, value.byteLength);
  // The class of another window is another class.
  return Object.prototype.toString.call(value) === '[object ArrayBuffer]'
    ? new Uint8Array(value as ArrayBuffer)
    : undefined;
}

/** The bytes of files that the page keeps. Those of large ones only its browser has, and phones on their disk. */
const held = new WeakMap<Blob, Uint8Array<ArrayBuffer>>();

/** Keeps the bytes of a file as long as there is the file: nobody may change them. */
export function holdBytes<File extends Blob>(file: File, bytes: Uint8Array<ArrayBuffer>): File {
  held.set(file, bytes);
  return file;
}
export const heldBytes = (file: Blob): Uint8Array<ArrayBuffer> | undefined => held.get(file);

export async function readFile(file: Blob): Promise<Uint8Array<ArrayBuffer>> {
  try {
    return new Uint8Array(await file.arrayBuffer());
  } catch (error) {
    // Phones can end what holds the files of a page.
    const bytes = held.get(file);
    if (!bytes) throw error;
    return bytes.slice();
  }
}

export const megabytes = (bytes: number): string => (bytes / 1_048_576).toFixed(1);
