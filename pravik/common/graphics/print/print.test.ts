import { afterEach, describe, expect, it, vi } from 'vitest';
import { bracket_VectorPath } from '../../base/codes/printCommands.ts';
import { g_oDocumentBlobUrls, g_oDocumentUrls } from '../../base/globals.ts';
import { CMemory } from '../../base/memory/CMemory.ts';
import { CDocumentRenderer } from './CDocumentRenderer.ts';
import { listCommands, PrintStreamError, readCommands } from './commandStream.ts';
import { GetHeadingsByBookmarks, GetHeadingsByHeadings, WriteHeadings } from './headings.ts';

/**
 * Cuts off the three commands that begin the page: its start, width and height.
 */
function record(draw: (renderer: CDocumentRenderer) => void): string[] {
  const renderer = new CDocumentRenderer();
  renderer.BeginPage(210, 297);
  draw(renderer);
  return listCommands(renderer.Memory).slice(3);
}

// The tables of addresses and the stubbed globals are shared by all tests here, so names from one
// would otherwise change the paths of the next.
afterEach(() => {
  g_oDocumentUrls.clear();
  g_oDocumentBlobUrls.clear();
  vi.unstubAllGlobals();
});

describe('pages', () => {
  it('start with their size, and repeat what the page before had set', () => {
    const renderer = new CDocumentRenderer();
    // Set before there is a page, the colour leaves no command, and the first page has to set it
    // again.
    renderer.p_color(1, 2, 3, 255);
    for (let page = 0; page < 2; page++) {
      renderer.BeginPage(100, 50);
      renderer.transform(1, 0, 0, 1, 5, 5);
      renderer.p_color(1, 2, 3, 255);
      // The same colour twice on one page is written once.
      renderer.p_color(1, 2, 3, 255);
    }
    // The colour has red in its lowest byte: 1 + 2 * 256 + 3 * 65536 = 197121.
    const page = [
      'ctPageStart',
      'ctPageWidth 100',
      'ctPageHeight 50',
      'ctSetTransform 1 0 0 1 5 5',
      'ctPenColor 197121',
    ];
    expect(listCommands(renderer.Memory)).toEqual([...page, ...page]);
  });

  it('write document properties that have a text', () => {
    const renderer = new CDocumentRenderer();
    renderer.DocInfo({
      kwe_getTitle: () => 'Report',
      kwe_getCreator: () => null,
      kwe_getSubject: () => '',
      kwe_getKeywords: () => 'a, b',
    });
    // Null and an empty text are both left out.
    expect(listCommands(renderer.Memory)).toEqual(['ctDocInfo {"title":"Report","keywords":"a, b"}']);
  });
});

describe('drawing', () => {
  const cases: [string, (renderer: CDocumentRenderer) => void, string[]][] = [
    [
      'a colour after a texture is set again',
      (renderer) => {
        renderer.b_color1(0, 0, 255, 255);
        renderer.put_brushTexture('image1.png', 0);
        // The same blue as before the texture, 255 * 65536 = 16711680, yet type, colour and alpha
        // are all written, since the brush was a texture in between.
        renderer.b_color1(0, 0, 255, 255);
      },
      [
        'ctBrushColor1 16711680',
        'ctBrushType 3008',
        'ctBrushTexturePath "image1.png"',
        'ctBrushTextureMode 0',
        'ctBrushType 1000',
        'ctBrushColor1 16711680',
        'ctBrushAlpha1 255',
      ],
    ],
    [
      'dashes are written each time, their end once',
      (renderer) => {
        // The first null changes nothing, as no dashes are set. The empty list ends them and is
        // written as null, so the last null has nothing left to end.
        for (const dash of [null, [1, 2], [1, 2], [], null]) renderer.p_dash(dash);
      },
      ['ctPenDashStyle [1,2]', 'ctPenDashStyle [1,2]', 'ctPenDashStyle null'],
    ],
    [
      'quadratic curves become cubic ones',
      (renderer) => {
        // With no point before it, the first curve uses 3 3 for both control points. The second
        // starts at 6 0, and its control points lie two thirds of the way towards 9 3: from 6 to
        // 8, from 12 back to 10, both at height 2.
        renderer._c2(3, 3, 6, 0);
        renderer._c2(9, 3, 12, 0);
      },
      ['ctPathCommandCurveTo 3 3 3 3 6 0', 'ctPathCommandCurveTo 8 2 10 2 12 0'],
    ],
    [
      'a base transform is appended',
      (renderer) => {
        renderer.m_oBaseTransform = renderer.m_oTransform.CreateDublicate();
        // The base scales what the transform has moved: 5 * 2 + 1 = 11 across, 0 * 2 + 1 = 1 down.
        renderer.m_oBaseTransform.SetValues(2, 0, 0, 2, 1, 1);
        renderer.transform(1, 0, 0, 1, 5, 0);
      },
      ['ctSetTransform 2 0 0 2 11 1'],
    ],
    [
      'a picture shown whole has no clip, its alpha holds on',
      (renderer) => {
        renderer.drawImage('a.png', 0, 0, 10, 10, 128, { l: 0, t: 0, r: 100, b: 100 });
        renderer.drawImage('a.png', 0, 0, 10, 10, 128);
        // A picture without a source writes nothing.
        renderer.drawImage('', 0, 0, 10, 10);
      },
      ['ctImageAlpha 128', 'ctDrawImageFromFile "a.png" 0 0 10 10', 'ctDrawImageFromFile "a.png" 0 0 10 10'],
    ],
    [
      'characters beyond the first plane, and glyphs with what they stand for',
      (renderer) => {
        renderer.SetFontInternal('Noto Sans', 11, 3);
        // This character takes two UTF-16 units in the stream, and 128512 shows that they were
        // joined again.
        renderer.FillTextCode(1, 2, 0x1f600);
        // One glyph for two characters, f and i.
        renderer.tg(77, 3, 2, [0x66, 0x69]);
      },
      [
        'ctFontName "Noto Sans"',
        'ctFontSize 11',
        'ctFontStyle 3',
        'ctDrawText 128512 1 2',
        'ctDrawGlyph 77 [102,105] 3 2',
      ],
    ],
  ];
  it.each(cases)('%s', (_name, draw, commands) => expect(record(draw)).toEqual(commands));

  it('clips to the visible part of a cropped picture only', () => {
    // The left half is cropped away. The picture is drawn twice as wide from -10, so that its
    // right half fills the frame from 0 to 10.
    const commands = record((renderer) => renderer.drawImage('a.png', 0, 0, 10, 10, undefined, { l: 50 }));
    expect(commands).toContain('ctDrawImageFromFile "a.png" -10 0 20 10');
    // The clip has to be complete before the picture comes, and is lifted after it, so that later
    // drawing is not cut.
    expect(commands.indexOf('ctClipEnd')).toBeLessThan(commands.indexOf('ctDrawImageFromFile "a.png" -10 0 20 10'));
    expect(commands.at(-1)).toBe('ctClipReset');
  });

  it('puts a path that was gathered apart where its bracket ends, once', () => {
    const renderer = new CDocumentRenderer();
    renderer.VectorMemoryForPrint = new CMemory();
    renderer.BeginPage(10, 10);
    for (const x of [1, 2]) {
      renderer.Start_Command(bracket_VectorPath);
      renderer._l(x, x);
      // The colour is set after the line, yet listed before it: the path waits in its own memory
      // until the bracket ends. The second round shows that this memory was emptied, or 1 1 would
      // appear again.
      renderer.b_color1(x, 0, 0, 255);
      renderer.End_Command();
    }
    expect(listCommands(renderer.Memory).filter((line) => !/Page|ctBegin|ctEnd/.test(line))).toEqual([
      'ctBrushColor1 1',
      'ctPathCommandLineTo 1 1',
      'ctBrushColor1 2',
      'ctPathCommandLineTo 2 2',
    ]);
  });
});

describe('pictures', () => {
  // The source in the last command, or undefined if that draws no picture.
  const path = (source: string): string | undefined =>
    /^ctDrawImageFromFile "([^"]*)"/.exec(
      record((renderer) => renderer.drawImage(source, 0, 0, 1, 1)).at(-1) ?? '',
    )?.[1];

  it('go by the name in the document, blobs as their data', () => {
    g_oDocumentUrls.addImageUrl('image1.png', 'https://host/1');
    g_oDocumentBlobUrls.addImageBase64('blob:x', 'AAAA');
    expect(['https://host/1', 'https://host/2', 'blob:x'].map(path)).toEqual([
      'media/image1.png',
      'https://host/2',
      'AAAA',
    ]);
  });

  it('shown as SVG are printed from their metafile when a desktop host prints a remote file', () => {
    // The first picture has both metafiles, of which WMF is preferred. The second has none and
    // keeps its address.
    for (const name of ['a.svg', 'a.wmf', 'a.emf', 'b.svg']) g_oDocumentUrls.addImageUrl(name, `url:${name}`);
    const host = { IsLocalFile: () => false, IsFilePrinting: () => true };
    vi.stubGlobal('KweDesktopEditor', host);
    expect(['url:a.svg', 'url:b.svg'].map(path)).toEqual(['url:a.wmf', 'url:b.svg']);
    // A CryptoMode above 0 rules out the metafile, so the SVG goes by its name in the document.
    vi.stubGlobal('KweDesktopEditor', { ...host, CryptoMode: 1 });
    expect(path('url:a.svg')).toBe('media/a.svg');
  });
});

describe('headings', () => {
  const at = { PageNum: 2, X: 10, Y: 20 };

  it('come from the outline, which stays off when it was off', () => {
    let isUse = false;
    const outline = {
      IsUse: () => isUse,
      SetUse: (value: boolean) => {
        isUse = value;
      },
      // There are no elements while the outline is off, so a heading comes out only if it was
      // switched on. The second element has no place and is dropped.
      GetElementsCount: () => (isUse ? 2 : 0),
      GetDestinationXY: (index: number) => (index === 0 ? at : null),
      GetLevel: () => 1,
      GetText: () => 'Chapter',
    };
    const headings = GetHeadingsByHeadings({ GetDocumentOutline: () => outline });
    expect(isUse).toBe(false);
    const memory = new CMemory();
    WriteHeadings(memory, []);
    WriteHeadings(memory, headings);
    expect(listCommands(memory)).toEqual(['ctHeadings [{"lvl":1,"page":2,"x":10,"y":20,"desc":"Chapter"}]']);
    // Byte 0 is the command and byte 1 the lowest of the length, which covers all bytes but the
    // command's own. The text is short enough for the length to fit in that byte.
    expect(memory.data[1]).toBe(memory.pos - 1);
  });

  it('come from the bookmarks that are visible and have a start', () => {
    // One bookmark for each case: hidden, without a start, and one that becomes a heading.
    const names = ['_hidden', 'lost', 'shown'];
    const manager = {
      GetCount: () => names.length,
      GetName: (index: number) => names[index]!,
      IsHiddenBookmark: (name: string) => name.startsWith('_'),
      GetBookmarkStart: (index: number) => (names[index] === 'lost' ? null : { GetDestinationXY: () => at }),
    };
    const headings = GetHeadingsByBookmarks({ GetBookmarksManager: () => manager });
    expect(headings).toEqual([{ lvl: 0, page: 2, x: 10, y: 20, desc: 'shown' }]);
  });
});

it('tells a damaged stream wherever it is cut or changed', () => {
  const renderer = new CDocumentRenderer();
  renderer.BeginPage(10, 10);
  renderer.p_dash([1, 2, 3]);
  renderer.tg(5, 1, 2, [65]);
  const whole = renderer.Memory.GetDataUint8();
  // Answers to any name with a function that does nothing, so that each command finds a handler.
  const none = new Proxy({}, { get: () => () => {} }) as Parameters<typeof readCommands>[1];
  // The glyph at the end takes 26 bytes. Cutting 1 removes a part of y, cutting 22 leaves too
  // little to read its count, and cutting 40 ends the stream within the dashes.
  for (const length of [4, whole.length - 1, whole.length - 22, whole.length - 40]) {
    expect(() => readCommands(whole.subarray(0, length), none)).toThrow(PrintStreamError);
  }
  // No command has this number, which fails before any operand is read.
  expect(() => readCommands(new Uint8Array([250]), none)).toThrow(PrintStreamError);
});
