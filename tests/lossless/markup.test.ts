/*
 * Writes presentations full of pseudo-random markup, sends them through `throughPresentation` and
 * compares what comes back. `write` lets an `Author` make the text of a part and collects the
 * relationships that the text asks for, while `rules` take over wherever free choice would not fit
 * together. `presentation` puts the slide, a theme and perhaps a chart into a whole package.
 * `check` then wants no losses beyond the harmless ones, no faults that the input did not have,
 * and a slide that can still be reached. The seeds are fixed numbers, so a failing case can be run
 * again.
 */
import { beforeAll, expect, it } from 'vitest';
import { makePackage } from '#converter/package/testing/makePackage.ts';
import { useFontPack } from '../fontPack.ts';
import { randomFrom } from '../fuzz/damage.ts';
import { findLosses } from './compare.ts';
import { Author, faultsIn, type Rule } from './markup.ts';
import { linked, type Part, readParts } from './parts.ts';
import { throughPresentation } from './roads.ts';

// Everything that files can say of drawings, tables, charts and themes comes back from an edit and a save, and what is
// saved is what the standard allows.

beforeAll(useFontPack);

/**
 * The letters are keys of `axes`, one for each axis of the chart and in the order in which the
 * axes are written; an empty string means a chart without axes. The names serve as element names,
 * with a capital as type names, and as titles of the tests.
 */
const kinds = {
  areaChart: 'cv',
  area3DChart: 'cvs',
  lineChart: 'dv',
  line3DChart: 'cvs',
  stockChart: 'cv',
  radarChart: 'cv',
  scatterChart: 'vv',
  pieChart: '',
  pie3DChart: '',
  doughnutChart: '',
  barChart: 'cv',
  bar3DChart: 'cv',
  ofPieChart: '',
  surfaceChart: 'cvs',
  surface3DChart: 'cvs',
  bubbleChart: 'vv',
} as const;
const axes = { c: 'CatAx', v: 'ValAx', d: 'DateAx', s: 'SerAx' } as const;
/**
 * Turns a type name into its element name, `CatAx` into `catAx`. The text must not be empty.
 */
const small = (text: string): string => text[0]!.toLowerCase() + text.slice(1);

const nothing: Rule = () => '';
/**
 * Angles count in 60000ths of a degree, so 90 degrees are written as 5400000. Only the frame of a
 * group has a space for its children; it is as large as the group itself, so they are not scaled.
 */
const frame: Rule = (author, name) =>
  `<${name} rot="${author.below(360) * 60_000}"><a:off x="360000" y="720000"/><a:ext cx="1800000" cy="1080000"/>${name === 'a:xfrm' && author.parent === 'p:grpSpPr' ? '<a:chOff x="0" y="0"/><a:chExt cx="1800000" cy="1080000"/>' : ''}</${name}>`;
/**
 * The count, the three indexes and the three cells named by the rule for `c:f` belong together:
 * change one and the others must follow. The values are 0.5, 1.5 and 2.5.
 */
const points =
  (isNumber: boolean): Rule =>
  (_author, name) =>
    `<${name}>${isNumber ? '<c:formatCode>0.0</c:formatCode>' : ''}<c:ptCount val="3"/>${[0, 1, 2].map((at) => `<c:pt idx="${at}"><c:v>${at}.5</c:v></c:pt>`).join('')}</${name}>`;

/** An element that says nothing as long as it is empty. */
const filled =
  (type: string): Rule =>
  (author, name) => {
    const text = author.plain(name, type);
    // Keeps the element only if a child follows right after its opening tag. `<a:x/>` and
    // `<a:x></a:x>` are dropped, and so is one that has nothing but attributes.
    return /^<[^>]*><[^/]/.test(text) ? text : '';
  };

/** What has to fit to something else, or belongs to parts of its own. */
const rules: Readonly<Record<string, Rule>> = {
  'a:Transform2D': frame,
  'a:GroupTransform2D': frame,
  'c:NumData': points(true),
  'c:StrData': points(false),
  'c:f': () => '<c:f>Sheet1!$A$1:$A$3</c:f>',
  'c:idx': (author, name) => `<${name} val="${author.next()}"/>`,
  'c:externalData': nothing,
  'c:userShapes': nothing,
  'c:pivotFmts': nothing,
  'c:bandFmts': nothing,
  'a:prstDash': () => '<a:prstDash val="dashDot"/>',
  'a:custDash': () => '<a:custDash><a:ds d="300000" sp="100000"/></a:custDash>',
  'a:tab': (author) => `<a:tab pos="${author.next() * 1000}" algn="ctr"/>`,
  'a:objectDefaults': filled('a:ObjectStyleDefaults'),
  'a:OfficeArtExtensionList': filled('a:OfficeArtExtensionList'),
  'a:ahLst': nothing,
  'a:fillToRect': () => '<a:fillToRect l="50000" t="50000" r="50000" b="50000"/>',
  'a:cNvPr': (author, name) => `<${name} id="${author.next()}" name="n"/>`,
  'a:NonVisualDrawingProps': (author, name) =>
    author.plain(name, 'a:NonVisualDrawingProps').replace(/ id="\d+"/, ` id="${author.next()}"`),
  'a:stCxn': nothing,
  'a:endCxn': nothing,
  'p:graphicFrame': nothing,
  'p:custDataLst': nothing,
};

type Links = Record<string, readonly [kind: string, target: string]>;

/** Makes what a part holds, with the relationships that it needs. */
function write(seed: number, make: (author: Author) => string, more: Readonly<Record<string, Rule>> = {}) {
  // Filled by `link` while `make` runs, and handed back as the same object.
  const links: Links = {};
  // Answers with the id of a new relationship, or with undefined where the attribute needs none.
  // Audio has to be tested before the general ending `File`, or `a:audioFile` would be given a
  // video.
  const link = (element: string, attribute: string): string | undefined => {
    // Nothing is ever removed, so the count gives a fresh id each time: `l0`, `l1` and so on. The
    // digit also keeps them apart from the `l` and `chart` that `presentation` adds to the same
    // slide.
    const id = `l${Object.keys(links).length}`;
    if (element === 'a:blip' && attribute === 'r:embed') links[id] = ['image', 'ppt/media/a.png'];
    else if (element.startsWith('a:hlink') && attribute === 'r:id')
      links[id] = ['hyperlink', `https://example.org/${id}`];
    else if (/audioFile$/i.test(element)) links[id] = ['audio', 'ppt/media/a.mp3'];
    else if (element.endsWith('File')) links[id] = ['video', 'ppt/media/a.mp4'];
    else return undefined;
    return id;
  };
  // Rules in `more` win over the common ones, as `chart` needs in order to leave out
  // `a:Transform2D`.
  return { text: make(new Author(randomFrom(seed), { ...rules, ...more }, link)), links };
}

/**
 * Makes a chart with one group of the given kind and the axes that fit it. The rules share three
 * counters, so each call needs its own. For `cvs` the group names the axes 500, 501 and 502; the
 * first crosses 501, the other two cross 500.
 */
function chart(seed: number, kind: keyof typeof kinds) {
  const sorts = [...kinds[kind]] as (keyof typeof axes)[];
  const type = kind[0]!.toUpperCase() + kind.slice(1);
  // The place of the axis that is being written, which the rules for `c:axId` and `c:crossAx`
  // read.
  let axis = 0;
  // How many axes the group has named so far.
  let used = 0;
  // Only the first `c:serLines` is written; later ones are left out.
  let lines = 0;
  return write(seed, (author) => author.element('c:chartSpace', 'c:ChartSpace'), {
    'a:Transform2D': nothing,
    'c:spPr': filled('a:ShapeProperties'),
    'c:custSplit': filled('c:CustSplit'),
    'c:serLines': (author, name) => (lines++ ? '' : author.plain(name, 'c:ChartLines')),
    'c:plotArea': (author) => {
      const group = author.plain(`c:${kind}`, `c:${type}`);
      const own = sorts.map((sort, index) => {
        // Has to be set before the axis is written, because its rules run inside that call.
        axis = index;
        return author.plain(`c:${small(axes[sort])}`, `c:${axes[sort]}`);
      });
      return `<c:plotArea>${group}${own.join('')}</c:plotArea>`;
    },
    'c:axId': ({ parent }) => {
      // Within an axis this is its own id, in the group a reference to one. The group gets no more
      // references than there are axes, so a pie has none and nothing points to a missing axis.
      if (parent.endsWith('Ax')) return `<c:axId val="${500 + axis}"/>`;
      return used < sorts.length ? `<c:axId val="${500 + used++}"/>` : '';
    },
    'c:crossAx': () => `<c:crossAx val="${axis === 0 ? 501 : 500}"/>`,
  });
}

/**
 * Two cells, to match the two columns in `table`. Spans and merges chosen at random would not fit
 * so small a grid, so they are taken out again.
 */
const row = (author: Author): string =>
  `<a:tr h="370840">${[0, 1].map(() => author.element('a:tc', 'a:TableCell').replace(/ (gridSpan|rowSpan|hMerge|vMerge)="\d+"/g, '')).join('')}</a:tr>`;
const table = (author: Author): string =>
  `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="9" name="t"/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr><p:xfrm><a:off x="0" y="0"/><a:ext cx="3600000" cy="720000"/></p:xfrm><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/table"><a:tbl>${author.element('a:tblPr', 'a:TableProperties')}<a:tblGrid>${'<a:gridCol w="1800000"/>'.repeat(2)}</a:tblGrid>${row(author)}${row(author)}</a:tbl></a:graphicData></a:graphic></p:graphicFrame>`;
/**
 * `rules` leave out any `p:graphicFrame` within the group, so tables and charts come only from the
 * frames written here by hand.
 */
const shapes = (author: Author): string =>
  author.element('p:sp', 'p:Shape') +
  author.element('p:pic', 'p:Picture') +
  author.element('p:cxnSp', 'p:Connector') +
  author.element('p:grpSp', 'p:GroupShape');

const place = '<p:xfrm><a:off x="0" y="0"/><a:ext cx="3600000" cy="3600000"/></p:xfrm>';
/**
 * The id `chart` has to be the key that `presentation` gives to the chart part, and that link
 * exists only if a chart part is passed.
 */
const chartFrame = `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="9" name="c"/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr>${place}<a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/chart"><c:chart r:id="chart"/></a:graphicData></a:graphic></p:graphicFrame>`;
const tree = (content: string): string =>
  `<p:cSld><p:spTree><p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/>${content}</p:spTree></p:cSld>`;
const colors =
  '<p:clrMap bg1="lt1" tx1="dk1" bg2="lt2" tx2="dk2" accent1="accent1" accent2="accent2" accent3="accent3" accent4="accent4" accent5="accent5" accent6="accent6" hlink="hlink" folHlink="folHlink"/>';

/**
 * The smallest chain that makes a slide: the presentation leads to master and slide, the slide to
 * its layout, the layout back to the master, and the master to the theme. `seed` is for the theme
 * only; slide and chart come ready made. Ids of masters and layouts share one range that begins at
 * 2147483648, so the two here must differ.
 */
function presentation(
  seed: number,
  slide: { text: string; links: Links },
  chartPart?: { text: string; links: Links },
): Uint8Array {
  return makePackage(
    {
      'ppt/presentation.xml': {
        text: '<p:presentation><p:sldMasterIdLst><p:sldMasterId id="2147483648" r:id="m"/></p:sldMasterIdLst><p:sldIdLst><p:sldId id="256" r:id="s"/></p:sldIdLst><p:sldSz cx="12192000" cy="6858000"/><p:notesSz cx="6858000" cy="9144000"/></p:presentation>',
        links: { m: ['slideMaster', 'ppt/m.xml'], s: ['slide', 'ppt/s.xml'] },
      },
      'ppt/m.xml': {
        text: `<p:sldMaster>${tree('')}${colors}<p:sldLayoutIdLst><p:sldLayoutId id="2147483649" r:id="l"/></p:sldLayoutIdLst></p:sldMaster>`,
        links: { l: ['slideLayout', 'ppt/l.xml'], t: ['theme', 'ppt/t.xml'] },
      },
      'ppt/l.xml': { text: `<p:sldLayout>${tree('')}</p:sldLayout>`, links: { m: ['slideMaster', 'ppt/m.xml'] } },
      'ppt/t.xml': write(seed, (author) => author.element('a:theme', 'a:OfficeStyleSheet')),
      'ppt/s.xml': {
        text: `<p:sld>${tree(slide.text)}</p:sld>`,
        links: { ...slide.links, l: ['slideLayout', 'ppt/l.xml'], ...(chartPart && { chart: ['chart', 'ppt/c.xml'] }) },
      },
      ...(chartPart && { 'ppt/c.xml': chartPart }),
    },
    {
      'ppt/media/a.png': new Uint8Array([0x89, 0x50, 0x4e, 0x47]),
      'ppt/media/a.mp3': new Uint8Array(9),
      'ppt/media/a.mp4': new Uint8Array(9),
    },
  );
}

/** Differences that take nothing from anybody. */
const harmless = [
  // An automatic symbol is none.
  /c:marker\/c:symbol$/,
  // How opaque a colour is counts wherever it stands among the changes.
  /Clr: other order$/,
  // Labels that are there don't say so.
  /c:dLbls?\/c:delete$/,
  // Two axes can't run the same way.
  /Ax\/c:axPos@val$/,
];

/**
 * Slides are not listed, since `faults` goes through their drawings one by one.
 */
const roots: Readonly<Record<string, string>> = {
  'a:theme': 'a:OfficeStyleSheet',
  'c:chartSpace': 'c:ChartSpace',
};
/**
 * Walks through all parts that can be reached from the given one, each once. `done` is handed on
 * because master and layout link to each other and the walk would otherwise never end.
 */
function* faults(part: Part, done = new Set<Part>()): Generator<string> {
  if (done.has(part)) return;
  done.add(part);
  if (part.root) yield* faultsIn(part.root, roots[part.root.name] ?? '');
  const drawn = part.root?.peek('p:cSld', 'p:spTree');
  const types: Readonly<Record<string, string>> = {
    'p:sp': 'p:Shape',
    'p:pic': 'p:Picture',
    'p:cxnSp': 'p:Connector',
    'p:grpSp': 'p:GroupShape',
  };
  for (const drawing of drawn?.children ?? []) yield* faultsIn(drawing, types[drawing.name] ?? '');
  // Some links lead to no part, and there is nothing to follow then. The chart behind a frame is
  // reached this way.
  for (const { part: next } of part.links.values()) if (next) yield* faults(next, done);
}

function check(file: Uint8Array): void {
  const before = readParts(file);
  const saved = throughPresentation(file, () => undefined);
  const after = readParts(saved);
  const losses = findLosses(before, after).map(
    ({ part, what, example }) => `${part}: ${what}${example && `  ${example}`}`,
  );
  // Two blanks part the place from the example. The patterns end in `$`, so they would not match
  // with the example still attached.
  expect(losses.filter((loss) => !harmless.some((one) => one.test(loss.split('  ')[0]!)))).toEqual([]);
  // Kept as a set because a generator can be run through only once, while every new fault is
  // looked up here. Faults are told apart by their text.
  const known = new Set(faults(before));
  expect([...faults(after)].filter((fault) => !known.has(fault))).toEqual([]);
  // `faults` sees only what is linked, so a slide that had come loose would pass the check above
  // without a word.
  expect(linked(after, 'officeDocument', 'slide')).toBeDefined();
}

it.each(Object.keys(kinds) as (keyof typeof kinds)[])('%s', (kind) => {
  // The slide itself needs no links, as the frame is its only content; theme and chart grow from
  // the same seed.
  for (const seed of [1, 2, 3]) check(presentation(seed, { text: chartFrame, links: {} }, chart(seed, kind)));
});
it.each([1, 2, 3, 4, 5, 6, 7, 8])('drawings and tables, %i', (seed) => {
  check(presentation(seed, write(seed, shapes)));
  // The shift gives tables seeds of their own, 101 to 108, apart from those of the shapes and
  // themes.
  check(presentation(seed, write(seed + 100, table)));
});
