/** While this runs, drawings are written with their pictures in them, not with the names of these. */
export function embedPictures(write: () => void): void {
  const page = globalThis as { IsEmbedImagesInInternalFormat?: boolean };
  const before = page.IsEmbedImagesInInternalFormat ?? false;
  page.IsEmbedImagesInInternalFormat = true;
  try {
    write();
  } finally {
    page.IsEmbedImagesInInternalFormat = before;
  }
}
