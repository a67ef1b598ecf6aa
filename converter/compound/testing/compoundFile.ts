/**
 * Builds a compound file by hand, without the writer that the converters use. Behind the header
 * come one sector with the table of chains, the directory, and then the streams in the order
 * given. The table is filled first, since the sizes of file and directory and the start of each
 * stream follow from it. No stream goes into small sectors, however short it is.
 */
const sectorSize = 512;
const entrySize = 128;
const endOfChain = 0xffff_fffe;
const tableSector = 0xffff_fffd;
const free = 0xffff_ffff;

/** A small compound file with the given streams. */
export function compoundFile(streams: Readonly<Record<string, Uint8Array>>): Uint8Array {
  const entries = Object.entries(streams);
  const directorySectors = Math.ceil((entries.length + 1) / (sectorSize / entrySize));
  // Sector 0 is the table itself. It has room for 128 numbers, so all sectors together may not be
  // more than that.
  const table: number[] = [tableSector];
  // With one number in the table, a chain of two sectors adds 2 and the end, and begins at 1. An
  // empty stream gets no sector.
  const chain = (count: number): number => {
    const first = table.length;
    for (let i = 1; i <= count; i++) table.push(i === count ? endOfChain : first + i);
    return count > 0 ? first : endOfChain;
  };
  const directory = chain(directorySectors);
  const starts = entries.map(([, data]) => chain(Math.ceil(data.length / sectorSize)));
  const file = new Uint8Array((table.length + 1) * sectorSize);
  const view = new DataView(file.buffer);
  file.set([0xd0, 0xcf, 0x11, 0xe0, 0xa1, 0xb1, 0x1a, 0xe1]);
  for (const [at, value] of [
    [24, 0x3e],
    [26, 3],
    [28, 0xfffe],
    [30, 9],
    [32, 6],
  ] as const)
    view.setUint16(at, value, true);
  for (const [at, value] of [
    [44, 1],
    [48, directory],
    [60, endOfChain],
    [68, endOfChain],
  ] as const) {
    view.setUint32(at, value, true);
  }
  // The number at 76 stays 0, which names sector 0 as the only one of the table.
  for (let at = 80; at < sectorSize; at += 4) view.setUint32(at, free, true);
  for (let i = 0; i < sectorSize / 4; i++) view.setUint32(sectorSize + i * 4, table[i] ?? free, true);

  const write = (
    index: number,
    name: string,
    kind: number,
    next: number,
    child: number,
    start: number,
    size: number,
  ): void => {
    // The header takes the room of one sector, so sector 0 begins at byte 512.
    const at = (directory + 1) * sectorSize + index * entrySize;
    for (let i = 0; i < name.length; i++) view.setUint16(at + i * 2, name.charCodeAt(i), true);
    view.setUint16(at + 64, name.length * 2 + 2, true);
    view.setUint8(at + 66, kind);
    for (const [offset, value] of [
      [68, free],
      [72, next],
      [76, child],
      [116, start],
      [120, size],
    ] as const) {
      view.setUint32(at + offset, value, true);
    }
  };
  write(0, 'Root Entry', 5, free, entries.length > 0 ? 1 : free, endOfChain, 0);
  entries.forEach(([name, data], index) => {
    const start = starts[index]!;
    // Each entry leads only to the next one, so three streams hang together as 1, 2, 3.
    write(index + 1, name, 2, index + 1 < entries.length ? index + 2 : free, free, start, data.length);
    if (data.length > 0) file.set(data, (start + 1) * sectorSize);
  });
  return file;
}
