/*
 * Runs `Workspace` against a file system in memory and a converter whose `main1` is a function of
 * the test. The fake gets that file system and a `print` that adds to the array which the
 * workspace reads as its log, so a test can play the converter and then look at what is left in
 * the folders. The tests cover what a conversion returns and cleans up, how failures are told
 * apart, which names are refused, and how server fonts and user fonts are kept.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { MemoryFileSystem } from '#converter/FileSystem.ts';
import { FormatNotLoaded } from '#converter/module.ts';
import { ConverterAbort, type ReadRequest, Workspace } from './workspace.ts';

const bytes = (text: string): Uint8Array => new TextEncoder().encode(text);
/**
 * `decode` takes undefined as no input and gives an empty text, but it throws on null, which an
 * absent output is.
 */
const text = (data: Uint8Array | null | undefined): string => new TextDecoder().decode(data ?? undefined);

/**
 * Both the converter and the workspace must hold the same `lines` array, or printed lines would
 * never reach the `log` of a result.
 */
function workspace(main1: (FS: MemoryFileSystem, print: (line: string) => void) => number = () => 0) {
  const FS = new MemoryFileSystem();
  const lines: string[] = [];
  const converter = { FS, losses: ['a sheet is lost'], main1: () => main1(FS, (line) => lines.push(line)) };
  return { FS, space: new Workspace(converter, lines, 'http://viewer/') };
}

/**
 * A request that passes the name checks as it stands, so a test names just the fields it is about.
 */
const request = (fields: Partial<ReadRequest> = {}): ReadRequest => ({
  type: 'convert',
  inputName: 'input.docx',
  input: bytes('in'),
  paramsXml: '<parameters/>',
  outputName: 'out.txt',
  ...fields,
});

afterEach(() => vi.unstubAllGlobals());

test('a conversion gives back what the converter wrote, and leaves only the fonts behind', async () => {
  const { FS, space } = workspace((files, print) => {
    for (let line = 0; line < 25; line++) print(`line ${line}`);
    // Shows that both the input and the extra file are in place before `main1` runs: `in` and
    // `given` come back joined as the output.
    const input = text(files.read('/working/input.docx')) + text(files.read('/working/media/a.png'));
    files.write('/working/out.txt', bytes(input));
    files.makeFolder('/working/media/deep');
    files.write('/working/media/deep/b.png', bytes('new'));
    files.makeFolder('/tmp/scratch');
    files.write('/tmp/scratch/x', bytes('x'));
    return 0;
  });
  space.setLocalFonts(new Map([['user-font-0-Bold.ttf', bytes('font')]]));
  const result = await space.convert(request({ files: new Map([['media/a.png', bytes('given')]]) }));
  expect(result).toMatchObject({
    exitCode: 0,
    losses: ['a sheet is lost'],
    log: Array.from({ length: 20 }, (_, line) => `line ${line + 5}`),
  });
  expect(text(result.output)).toBe('ingiven');
  // `a.png` was handed in with the request and so is not returned as new. The name of the other
  // picture is relative to the media folder.
  expect([...result.media].map(([name, data]) => [name, text(data)])).toEqual([['deep/b.png', 'new']]);
  expect(FS.list('/working').sort()).toEqual(['fonts', 'media', 'themes']);
  expect([FS.list('/working/fonts'), FS.list('/working/media'), FS.list('/tmp')]).toEqual([
    ['user-font-0-Bold.ttf'],
    [],
    [],
  ]);
});

// A missing output is no exception: the caller gets null with the exit code 7. A throw from
// `main1` becomes a `ConverterAbort`, after which the converter is not to be used again.
test('without an output the exit code decides; an exception ends the converter', async () => {
  const failing = workspace(() => 7).space;
  expect(await failing.convert(request())).toMatchObject({ exitCode: 7, output: null });
  const aborting = workspace(() => {
    throw new Error('memory access out of bounds');
  }).space;
  await expect(aborting.convert(request())).rejects.toThrow(ConverterAbort);
});

test('a person is told where the network does not bring what a format needs', async () => {
  vi.stubGlobal('navigator', { onLine: true });
  const { space } = workspace(() => {
    throw new FormatNotLoaded('Failed to fetch dynamically imported module');
  });
  // `FormatNotLoaded` is the one failure of `main1` that does not become a `ConverterAbort`.
  await expect(space.convert(request())).rejects.toThrow('The editor could not be loaded.');
});

// The first four rows fail in the checks before anything is written, the others in `isBadPath`.
// `./fonts/arial.ttf` is caught because segments of a single dot are dropped before the first
// folder is compared, and `out.txt` because the output of this very request has that name.
test.each([
  [{ inputName: '../x.docx' }, 'bad input name: ../x.docx'],
  [{ inputName: 'params.xml' }, 'bad input name: params.xml'],
  [{ outputName: 'fonts/x' }, 'bad output name: fonts/x'],
  [{ outputName: 'input.docx' }, 'bad output name: input.docx'],
  [{ files: new Map([['media/../../x', bytes('')]]) }, 'bad file path: media/../../x'],
  [{ files: new Map([['./fonts/arial.ttf', bytes('')]]) }, 'bad file path: ./fonts/arial.ttf'],
  [{ files: new Map([['params.xml', bytes('')]]) }, 'bad file path: params.xml'],
  [{ files: new Map([['out.txt', bytes('')]]) }, 'bad file path: out.txt'],
] as const)('names that would reach elsewhere are refused: %o', async (fields, message) => {
  const main1 = vi.fn(() => 0);
  await expect(workspace(main1).space.convert(request(fields))).rejects.toThrow(message);
  expect(main1).not.toHaveBeenCalled();
});

test('fonts are fetched once; the user fonts of a document replace those of the last one', async () => {
  const fetched = vi.fn(
    async (url: URL) => new Response('font', { status: url.href.endsWith('gone.ttf') ? 404 : 200 }),
  );
  vi.stubGlobal('fetch', fetched);
  const { FS, space } = workspace();
  expect(await space.loadFonts('fonts/', ['a.ttf', 'b.ttf'])).toMatchObject({ loaded: 2, bytes: 8, total: 2 });
  // Both names are in `loadedFonts` by now, so nothing is fetched and just the total stays at 2.
  expect(await space.loadFonts('fonts/', ['a.ttf', 'b.ttf'])).toMatchObject({ loaded: 0, bytes: 0, total: 2 });
  expect(fetched.mock.calls.map(([url]) => url.href)).toEqual([
    'http://viewer/fonts/a.ttf',
    'http://viewer/fonts/b.ttf',
  ]);
  const missing = new Map([['gone.ttf', 'HTTP 404']]);
  // One failing font does not hold up the other: `c.ttf` adds its 4 bytes and makes the total 3.
  expect(await space.loadFonts('fonts/', ['gone.ttf', 'c.ttf'])).toEqual({ loaded: 1, bytes: 4, total: 3, missing });
  // A font that failed is not remembered as loaded, so a later call tries it again and here takes
  // the held bytes instead of the server's 404.
  const held = new Map([['gone.ttf', bytes('seen')]]);
  expect(await space.loadFonts('fonts/', ['gone.ttf'], held)).toMatchObject({ loaded: 1, bytes: 4, total: 4 });

  space.setLocalFonts(new Map([['user-font-0-Regular.ttf', bytes('one')]]));
  expect(() => space.setLocalFonts(new Map([['a.ttf', bytes('two')]]))).toThrow('bad local font name: a.ttf');
  expect(space.setLocalFonts(new Map())).toEqual({ count: 0, bytes: 0 });
  expect(FS.list('/working/fonts')).toEqual(['a.ttf', 'b.ttf', 'c.ttf', 'gone.ttf']);
});
