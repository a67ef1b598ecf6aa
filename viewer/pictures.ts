const pictureTypes: Record<string, string> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  bmp: 'image/bmp',
  svg: 'image/svg+xml',
  webp: 'image/webp',
  // Films and sounds lie beside the pictures.
  mp4: 'video/mp4',
  m4v: 'video/mp4',
  mov: 'video/quicktime',
  webm: 'video/webm',
  ogv: 'video/ogg',
  avi: 'video/x-msvideo',
  wmv: 'video/x-ms-wmv',
  mp3: 'audio/mpeg',
  m4a: 'audio/mp4',
  wav: 'audio/wav',
  ogg: 'audio/ogg',
};

/** Makes an address for a file of a document; `standIn` is a drawing in its place. */
export const pictureUrl = (
  [name, bytes]: [string, Uint8Array<ArrayBuffer>],
  standIn?: Uint8Array<ArrayBuffer>,
): [string, string] => {
  if (standIn) return [name, URL.createObjectURL(new Blob([standIn], { type: 'image/svg+xml' }))];
  const type = pictureTypes[name.slice(name.lastIndexOf('.') + 1).toLowerCase()] ?? 'application/octet-stream';
  return [name, URL.createObjectURL(new Blob([bytes], { type }))];
};
