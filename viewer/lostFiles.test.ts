/*
 * Takes the files of a document away, as phones do, and checks that `renewFiles` finds their bytes
 * again or says that it can't. `holdFiles` has to run before `lose`, because it is what puts the
 * bytes in the page or has them stored. The storage on the device is replaced by the map `stored`,
 * which a test fills or leaves empty.
 */
import { expect, test, vi } from 'vitest';

vi.stubGlobal('window', { parent: {} });
vi.stubGlobal('location', { href: 'https://example.org/viewer/index.html' });
const stored = new Map<string, Blob>();
vi.mock('./unsavedWork.ts', () => ({
  isKeepable: () => true,
  storedPictures: async () => stored,
  storePictures: async () => true,
}));
/**
 * Imported at run time, because static imports would be evaluated before `window` and `location`
 * are stubbed.
 */
const { holdFiles, isAnyLost, renewFiles } = await import('./lostFiles.ts');
const { readFile } = await import('./bytes.ts');
const { open } = await import('./state.ts');

/** What a phone leaves of a file that was out of sight. */
function lose(file: Blob): void {
  const arrayBuffer = async (): Promise<never> => {
    throw new DOMException('', 'NotFoundError');
  };
  // These properties hide the methods of the Blob. `slice` is among them because loss is tested on
  // a slice of one byte. `isAnyLost` puts that slice in a new Blob, where this plain object turns
  // into a text of 15 characters, so the length is wrong and the file counts as lost.
  Object.assign(file, { arrayBuffer, slice: () => ({ arrayBuffer }) });
}

test.each([
  { of: 'of usual size are read from the bytes that the page keeps', size: 3, isStored: false, isFound: true },
  { of: 'that are large are read from the device', size: 2 ** 26, isStored: true, isFound: true },
  { of: 'that nobody has are told of', size: 2 ** 26, isStored: false, isFound: false },
])('files lost out of sight $of', async ({ size, isStored, isFound }) => {
  // Only the stated size changes, not the four bytes inside. 2 ** 26 is exactly the limit of
  // `holdFiles`, and the 5 bytes of the photo take the sum past it, so nothing is held in the
  // page.
  const content = Object.defineProperty(new Blob(['file']), 'size', { value: size });
  const picture = new Blob(['photo'], { type: 'image/jpeg' });
  const kwe_renewPictures = vi.fn();
  const doc = { content, media: new Map([['a.jpg', picture]]), mediaUrls: new Map([['a.jpg', 'blob:lost']]) };
  const frame = { contentDocument: {}, contentWindow: { editor: { kwe_renewPictures } } };
  Object.assign(open, { doc, editor: { editor: { frame } } });
  await holdFiles(doc as never, content);
  // Drops what an earlier row has left, so that `isStored` alone decides what the device has.
  stored.clear();
  if (isStored) stored.set('a.jpg', new Blob(['photo']));
  for (const file of [content, picture]) lose(file);

  if (!isFound) {
    await expect(renewFiles()).rejects.toThrow('open it again');
    return;
  }
  await renewFiles();
  expect(String.fromCharCode(...(await readFile(doc.media.get('a.jpg')!)))).toBe('photo');
  expect(await (await fetch(doc.mediaUrls.get('a.jpg')!)).text()).toBe('photo');
  expect(kwe_renewPictures).toHaveBeenCalledOnce();
});

test('files that are lost once more while they are renewed are read again', async () => {
  const held = new Blob(['photo'], { type: 'image/jpeg' });
  const doc = {
    content: new Blob(['file']),
    media: new Map([['a.jpg', held]]),
    mediaUrls: new Map([['a.jpg', 'blob:a']]),
  };
  Object.assign(open, { doc, editor: null });
  await holdFiles(doc as never, doc.content);
  lose(held);
  // The new picture is lost at the moment it gets an address, which makes the first run of `renew`
  // fail. The second run can make the picture once more, as its bytes are held under the new Blob
  // too, and then meets the real `createObjectURL`.
  const make = vi.spyOn(URL, 'createObjectURL').mockImplementationOnce(() => {
    lose(doc.media.get('a.jpg')!);
    throw new DOMException('', 'NotReadableError');
  });
  await renewFiles();
  make.mockRestore();
  expect(await (await fetch(doc.mediaUrls.get('a.jpg')!)).text()).toBe('photo');
});

test('a lost file of which the browser says that it is empty is missed', async () => {
  // With a size of 0 the file is left out of the joint read, so it must be found by the separate
  // look at empty files.
  const lost = Object.defineProperty(new Blob(['photo']), 'size', { value: 0 });
  lose(lost);
  expect(await isAnyLost([new Blob(['file']), lost])).toBe(true);
  // A file that is truly empty can still be read, and so is not taken for a lost one.
  expect(await isAnyLost([new Blob(['file']), new Blob([])])).toBe(false);
});
