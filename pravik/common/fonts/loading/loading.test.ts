/*
 * Checks how font files get from a list of families into the engine, with real font files read
 * from disk in place of the network. A stub of `fetch` notes each file name it is asked for in
 * `fetched`, and fails while `isOffline` is set, so the tests can tell what was loaded, in which
 * order, and what happens after a failure. Both variables, the stub and the page's font list are
 * set anew before each test. Fonts are asked for under their office names, such as Calibri, while
 * the fetched files carry the names of the families that serve them, such as Carlito.
 */
import { readFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { loadFontEngine } from '#fontengine/index.ts';
import { loadFontList } from '../../../../tests/fontPack.ts';
import { g_font_loader, g_oTextMeasurer, setEditor, setTextMeasurer } from '../../base/globals.ts';
import { KweFonts } from '../../base/namespaces.ts';
import type { EditorApi } from '../../base/services.ts';
import { CTextMeasurer } from '../CTextMeasurer.ts';
import { g_fonts_streams } from '../fontStreams.ts';
import { GetGraphemeFont, GetGraphemeWidth } from '../graphemes.ts';
import { CFont, FontPickerByCharacter } from '../selection/FontPickerByCharacter.ts';
import { startFontsOfPage } from '../selection/startFonts.ts';
import { CFontFileLoader } from './CFontFileLoader.ts';
import { CFontInfo } from './CFontInfo.ts';
import {
  CFontFileLoaderEmbed,
  getEmbeddedFontPrefix,
  initEmbeddedFonts,
  setEmbeddedFontSource,
} from './embeddedFonts.ts';
import { fontLoading, g_font_files, g_font_infos_embed, g_map_font_index_embed } from './fontFiles.ts';
import { GenerateMapId } from './GenerateMapId.ts';

/**
 * A style is a sum of bits, 1 for bold and 2 for italic, so bold italic is 3. The tests also write
 * these numbers out.
 */
const [regular, bold, italic, boldItalic] = [0, 1, 2, 3];
/**
 * Names are kept in the order of the requests, and a failed request leaves its name here too.
 */
let fetched: string[] = [];
let isOffline = false;

beforeAll(() => loadFontEngine());

beforeEach(() => {
  fetched = [];
  isOffline = false;
  // The name is noted before the first `await`, so a test can look at `fetched` straight after a
  // call that starts a load without waiting for it.
  vi.stubGlobal('fetch', async (url: string) => {
    fetched.push(url.slice(url.lastIndexOf('/') + 1));
    if (isOffline) throw new Error('offline');
    return new Response(await readFile(fileURLToPath(url)));
  });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  startFontsOfPage(loadFontList());
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/** A family with files 0 to 3 for regular, italic, bold and bold italic, as far as it has them. */
const family = (has: readonly number[]): CFontInfo => {
  // Files are numbered in another order than styles: bold is style 1 but stands third in this
  // list, so it gets file 2. A style that the family lacks gets -1.
  const file = (style: number) => (has.includes(style) ? [regular, italic, bold, boldItalic].indexOf(style) : -1);
  // The constructor takes regular, italic, bold and bold italic in turn, hence the styles 0, 2, 1,
  // 3. Each file is followed by its face index, 0 throughout.
  return new CFontInfo('F', 0, file(0), 0, file(2), 0, file(1), 0, file(3), 0);
};

// Weight and slant can be added to a face but not taken away. Bold from regular and bold italic
// therefore comes from file 0 with bold added, since bold italic would stay slanted. Where no
// lighter face exists, a bold one serves as it is: regular from bold and bold italic gives file 2
// with nothing to add.
test.each([
  [[regular], boldItalic, { index: 0, needB: true, needI: true }],
  [[italic], bold, { index: 1, needB: true, needI: false }],
  [[bold, boldItalic], regular, { index: 2, needB: false, needI: false }],
  [[regular, bold], boldItalic, { index: 2, needB: false, needI: true }],
  [[regular, boldItalic], bold, { index: 0, needB: true, needI: false }],
  [[bold, boldItalic], italic, { index: 3, needB: false, needI: false }],
])('a family with the styles %j serves style %i', (has, style, needed) => {
  expect(family(has).GetNeedInfo(style)).toEqual({ faceIndex: 0, ...needed });
});

test('the key of a face tells what is synthesised', () => {
  const FontLoader = {
    fontFiles: [new CFontFileLoader('f.ttf')],
    fontInfos: [family([regular])],
    map_font_index: { F: 0 },
  };
  // The key joins the file name, 0, the size 10.5 and a mark for each added style. The family has
  // a regular face alone, so bold italic needs both marks.
  expect(GenerateMapId({ FontLoader }, 'F', boldItalic, 10.5)).toBe('f.ttf010.5nboldnitalic');
  // A family that is not in the index gives an empty key instead of an error.
  expect(GenerateMapId({ FontLoader }, 'G', regular, 10)).toBe('');
});

test('fonts that a document will need come once, and none as large as those with ideographs on a guess', async () => {
  // This is not awaited. The bold Calibri it asks for is asked for again below, and must still be
  // fetched just once; SimSun must not be fetched at all.
  FontPickerByCharacter.loadAhead([
    { name: 'Calibri', style: bold },
    { name: 'SimSun', style: regular },
  ]);
  await FontPickerByCharacter.loadFirst([{ letters: new Set([65]), fonts: [new CFont('Calibri', bold)] }]);
  expect(fetched).toEqual(['Carlito-Bold.ttf']);
});

/** An editor that draws its document anew when fonts have come. */
const startEditor = (private_RefreshAll: () => void): void => {
  setEditor({ WordControl: { private_RefreshAll } } as unknown as EditorApi);
  Object.assign(KweFonts, { FontPickerByCharacter });
  // A new measurer has no current font, so a font set by an earlier test cannot serve as the one
  // before.
  setTextMeasurer(new CTextMeasurer());
};

describe('a font file', () => {
  // The promise resolves when the callback runs, which also happens after a failed fetch. Tests
  // have to look at `Status` to learn how it ended.
  const load = (file: CFontFileLoader) =>
    new Promise<void>((done) => {
      file.LoadFontAsync(g_font_loader!.fontFilesPath, done);
    });

  test('is fetched once, and everybody who asked is told', async () => {
    const file = new CFontFileLoader('Arimo-Regular.ttf');
    const first = vi.fn();
    const second = vi.fn();
    // Both calls come before the fetch can answer. The one that starts it returns false, the one
    // that joins it returns true.
    expect(file.LoadFontAsync(g_font_loader!.fontFilesPath, first)).toBe(false);
    expect(file.LoadFontAsync(g_font_loader!.fontFilesPath, second)).toBe(true);
    await vi.waitFor(() => expect(second).toHaveBeenCalledOnce());
    expect(first).toHaveBeenCalledOnce();
    expect(fetched).toEqual(['Arimo-Regular.ttf']);
    // Status 0 means that the file is there, and `stream_index` then leads to its data. The size
    // belongs to this very font file and has to change with it.
    expect([file.Status, g_fonts_streams[file.stream_index]?.size]).toEqual([0, 318_320]);
  });

  test('that could not be fetched is asked for again', async () => {
    const file = new CFontFileLoader('Arimo-Regular.ttf');
    isOffline = true;
    await load(file);
    // A failure shows as status 1, not as an exception, and does not bar the same object from a
    // second attempt.
    expect(file.Status).toBe(1);
    isOffline = false;
    await load(file);
    expect(file.Status).toBe(0);
  });

  test('comes from the desktop program as text', () => {
    // The desktop program hands over a font by setting a global variable named after the font's
    // id, with the bytes as base64 text.
    vi.stubGlobal('KweDesktopEditor', {
      LoadFontBase64: (id: string) => Object.assign(globalThis, { [id]: 'AAEC' }),
    });
    const file = new CFontFileLoader('desktop font');
    const callback = vi.fn();
    // Nothing is awaited here: the callback has run by the time the call returns, and the result
    // is undefined instead of true or false.
    expect(file.LoadFontAsync('', callback)).toBeUndefined();
    expect(callback).toHaveBeenCalledOnce();
    expect(g_fonts_streams[file.stream_index]?.data).toEqual(Uint8Array.of(0, 1, 2));
    // The global variable is removed once read, so the text does not stay in memory beside the
    // decoded bytes.
    expect('desktop font' in globalThis).toBe(false);
  });
});

describe('missing fonts', () => {
  const loadNeeded = () => new Promise<void>((done) => FontPickerByCharacter.loadFonts(null, done));

  test('are loaded for a document and for the characters that its fonts lack', async () => {
    // The characters have to be noted first, because `extendFonts` then adds the families they
    // need to the very array it is given. Here the emoji adds one family, and the Latin letters
    // add none.
    FontPickerByCharacter.getFontsByString('😀 abc');
    const requests = [new CFont('Calibri')];
    FontPickerByCharacter.extendFonts(requests);
    expect(requests.map(({ name }) => name)).toEqual(['Calibri', 'Noto Emoji']);
    await loadNeeded();
    // A request without a style stands for all four. Both lists are sorted because the order of
    // the fetches does not matter here.
    const carlito = ['Bold', 'BoldItalic', 'Italic', 'Regular'].map((style) => `Carlito-${style}.ttf`);
    expect(fetched.sort()).toEqual([...carlito, 'NotoEmoji-Regular.ttf']);
    // Where only one style is seen, the others come later.
    FontPickerByCharacter.extendFonts([new CFont('Cambria', 1)]);
    await loadNeeded();
    // `splice(0)` empties the list while its last name is read, so the check after
    // `loadOtherStyles` sees the later fetches alone.
    expect(fetched.splice(0).at(-1)).toBe('Caladea-Bold.ttf');
    FontPickerByCharacter.loadOtherStyles();
    expect(fetched.sort()).toEqual(['BoldItalic', 'Italic', 'Regular'].map((style) => `Caladea-${style}.ttf`));
    // False means that the text can go in at once, true that a font has to be loaded first.
    expect(FontPickerByCharacter.checkTextLight([0x1f600, 0x61])).toBe(false);
    expect(FontPickerByCharacter.checkTextLight([0x0e01])).toBe(true);
    // Typing goes on without a font that cannot be had, and asks for it again at the next letter.
    isOffline = true;
    await loadNeeded();
    // After a failed load the first call lets the text through and the second asks for the font
    // again, so the order of the two calls matters.
    expect([1, 2].map(() => FontPickerByCharacter.checkTextLight([0x0e01]))).toEqual([false, true]);
  });

  test('of a document before this one are of no use for it', async () => {
    FontPickerByCharacter.extendFonts([new CFont('Calibri', 0)]);
    FontPickerByCharacter.getFontsByString('😀');
    await loadNeeded();
    FontPickerByCharacter.beginDocument();
    FontPickerByCharacter.extendFonts([new CFont('Cambria', 0)]);
    await loadNeeded();
    FontPickerByCharacter.loadOtherStyles();
    const cambria = ['Regular', 'Bold', 'Italic', 'BoldItalic'].map((style) => `Caladea-${style}.ttf`);
    // The first two fetches are Calibri's regular face and the emoji font. After `beginDocument`
    // the remaining styles of Calibri must not follow, only those of Cambria.
    expect(fetched.slice(2).sort()).toEqual(cambria.sort());
  });

  test('are loaded when text is drawn in them, and the document is drawn again', async () => {
    const private_RefreshAll = vi.fn();
    startEditor(private_RefreshAll);
    g_oTextMeasurer.SetFontInternal('Georgia', 10, 0);
    // Asking again in another size while the file is still missing must not lead to a second
    // redraw.
    g_oTextMeasurer.SetFontInternal('Georgia', 11, 0);
    expect(g_oTextMeasurer.m_oManager.m_pFont).toBeNull();
    await vi.waitFor(() => expect(private_RefreshAll).toHaveBeenCalledOnce());
    g_oTextMeasurer.SetFontInternal('Georgia', 12, 0);
    expect(g_oTextMeasurer.m_oManager.m_pFont?.GetFamilyName()).toBe('Gelasio');
    // Without this, a load in a later test could still call this test's redraw callback.
    setEditor(null);
  });

  test('are served by the font before them under its own name, until they have come', async () => {
    setTextMeasurer(new CTextMeasurer());
    const load = async (name: string): Promise<void> => {
      FontPickerByCharacter.extendFonts([new CFont(name)]);
      await loadNeeded();
    };
    // Gives the name of the font recorded for the letter "a" when it is asked for in Courier New,
    // which stays missing until the end of the test.
    const fontOf = (): string | undefined =>
      GetGraphemeFont(g_oTextMeasurer.GetGraphemeByUnicode(0x61, 'Courier New', 0))?.name;
    await load('Georgia');
    // The first text of a document has none before it: any other will do.
    expect(fontOf()).toBe('Gelasio');
    g_oTextMeasurer.SetFontInternal('Georgia', 10, 0);
    expect([fontOf(), fontOf()]).toEqual(['Georgia', 'Georgia']);
    const widthIn = (name: string): number => GetGraphemeWidth(g_oTextMeasurer.GetGraphemeByUnicode(0x20, name, 0));
    const width = widthIn('Georgia');
    // Georgia is set again so that it is surely the font before Courier New when the space is
    // measured.
    g_oTextMeasurer.SetFontInternal('Georgia', 10, 0);
    expect(widthIn('Courier New')).toBe(width);
    await load('Courier New');
    expect(fontOf()).toBe('Courier New');
  });

  test('that no text has been shown without change nothing when they come', async () => {
    setTextMeasurer(new CTextMeasurer());
    const isNewsOf = async (name: string): Promise<boolean> => {
      FontPickerByCharacter.extendFonts([new CFont(name, 0)]);
      await loadNeeded();
      // True only if text had to do without a font that has now come. The answer is used up by
      // asking, so a second call gives false.
      return FontPickerByCharacter.takeMissed();
    };
    expect(await isNewsOf('Georgia')).toBe(false);
    g_oTextMeasurer.SetFontInternal('Courier New', 10, 0);
    expect(await isNewsOf('Courier New')).toBe(true);
    expect(FontPickerByCharacter.takeMissed()).toBe(false);
  });

  test('that text has to do without are told, and come when they are asked for again', async () => {
    const tell = vi.fn();
    isOffline = true;
    // Nobody waits for these.
    FontPickerByCharacter.loadOtherStyles(['Georgia']);
    FontPickerByCharacter.extendFonts([new CFont('Calibri', 0)]);
    FontPickerByCharacter.watchLost(tell);
    // Calibri has only been noted so far and nothing has failed, so there is nothing to tell yet.
    expect(tell).not.toHaveBeenCalled();
    await loadNeeded();
    expect(await FontPickerByCharacter.loadLost()).toEqual({ hasNew: false, isWhole: false });
    // Two attempts have failed by now, but the loss is told once.
    expect(tell).toHaveBeenCalledOnce();
    isOffline = false;
    fetched.length = 0;
    expect(await FontPickerByCharacter.loadLost()).toEqual({ hasNew: true, isWhole: true });
    // Other files may be fetched along with it, so only these two families are compared. Georgia
    // was loaded with nobody waiting, and does not count as lost.
    expect(fetched.filter((name) => /Carlito|Gelasio/.test(name))).toEqual(['Carlito-Regular.ttf']);
    // Other fonts have Latin letters, too.
    isOffline = true;
    const lacks = async (font: string, text: string): Promise<boolean> => {
      FontPickerByCharacter.extendFonts([new CFont(font, 0)]);
      FontPickerByCharacter.getFontsByString(text);
      await loadNeeded();
      return FontPickerByCharacter.lacksLetters();
    };
    // Courier New is missing, but the Carlito loaded above has these letters, so nothing is
    // lacking.
    expect(await lacks('Courier New', 'abc')).toBe(false);
    // The letter is just as common here, yet a missing Cambria Math counts as a lack.
    expect(await lacks('Cambria Math', 'x')).toBe(true);
    isOffline = false;
    // Fetches the fonts lost in the two checks above, so that the last check depends on the
    // ideograph alone. Calibri itself is already there.
    await FontPickerByCharacter.loadLost();
    isOffline = true;
    expect(await lacks('Calibri', '中')).toBe(true);
  });

  test('that one drawing lacks come together, and the document is drawn anew once', async () => {
    const private_RefreshAll = vi.fn(() => {
      for (const name of ['Times New Roman', 'Cambria']) g_oTextMeasurer.SetFontInternal(name, 10, 3);
    });
    startEditor(private_RefreshAll);
    fetched.length = 0;
    // This call is the first drawing. The two calls expected below are this one and a single
    // redraw for both fonts.
    private_RefreshAll();
    // The flag is up while a load started by drawing is under way, so its fall marks the end of
    // that load.
    await vi.waitFor(() => expect(fontLoading.IsLoadFontOnCheckSymbolsWait).toBe(false));
    expect(fetched).toEqual(['Tinos-BoldItalic.ttf', 'Caladea-BoldItalic.ttf']);
    expect(private_RefreshAll).toHaveBeenCalledTimes(2);
  });

  test('that cannot be had leave the document as it is drawn', async () => {
    // Text always asks for more than one.
    const private_RefreshAll = vi.fn((): void => {
      // Ends the chain of redraws if each failed load should lead to another one, so that the test
      // fails by its count instead of running on.
      if (private_RefreshAll.mock.calls.length > 3) return;
      for (const name of ['Courier New', 'Consolas', 'Arial']) g_oTextMeasurer.SetFontInternal(name, 10, 3);
    });
    startEditor(private_RefreshAll);
    isOffline = true;
    private_RefreshAll();
    await vi.waitFor(() => expect(fontLoading.IsLoadFontOnCheckSymbolsWait).toBe(false));
    expect(private_RefreshAll).toHaveBeenCalledOnce();
    // Nor does drawing ask for them over and over: others would never get their turn.
    for (let round = 0; round < 3; round++) {
      // Emptied in every round, so the check after the loop speaks of the third one: by then
      // drawing asks for none of the three.
      fetched.length = 0;
      for (const name of ['Courier New', 'Consolas', 'Arial']) g_oTextMeasurer.SetFontInternal(name, 10 + round, 3);
      await vi.waitFor(() => expect(fontLoading.IsLoadFontOnCheckSymbolsWait).toBe(false));
    }
    expect(fetched).toEqual([]);
  });
});

test('the fonts of a document take the place of those of the document before it', async () => {
  const data = new Uint8Array(await readFile(fileURLToPath(`${g_font_loader!.fontFilesPath}Caladea-Regular.ttf`)));
  // Only ids that end in "A" have data. The fonts B and C are listed but can never be loaded.
  setEmbeddedFontSource((id) => (id.endsWith('A') ? data : null));
  const installed = g_font_files.length;
  const name = getEmbeddedFontPrefix();
  const lists = () => [g_font_files.slice(installed), g_font_infos_embed].map((list) => list.length);
  initEmbeddedFonts(['X', 'Y']);
  // Without the last argument the call replaces the fonts of the call before it, so X and Y are
  // gone. With `true` below it adds to them, and B, known already, is not listed twice: A, B and C
  // make three.
  initEmbeddedFonts(['A', 'B']);
  expect(CFontFileLoaderEmbed.startIndex).toBe(installed);
  initEmbeddedFonts(['B', 'C'], true);
  expect(lists()).toEqual([3, 3]);
  expect(g_map_font_index_embed).toEqual({ [`${name}A`]: 0, [`${name}B`]: 1, [`${name}C`]: 2 });
  setTextMeasurer(new CTextMeasurer());
  g_oTextMeasurer.SetFontInternal(`${name}B`, 10, 0);
  // Embedded files follow the installed ones, so B is at `installed + 1`. Its lack of data leaves
  // the measurer without a font and the file with status 1.
  expect([g_oTextMeasurer.m_oManager.m_pFont, g_font_files[installed + 1]!.Status]).toEqual([null, 1]);
  g_oTextMeasurer.SetFontInternal(`${name}A`, 10, 0);
  // The face goes by the name under which the document embeds it, though its data is that of
  // Caladea.
  expect(g_oTextMeasurer.m_oManager.m_pFont?.GetFamilyName()).toBe(`${name}A`);
});
