/*
 * Short strings of markup are joined into a whole presentation package in memory. `p` makes a
 * paragraph, `box` and `table` make shapes with text, and `slideFile` sets such shapes into
 * slides, layouts and a master, links these parts and has `makePackage` turn them into bytes.
 * Nothing is escaped on the way, so callers must pass text that is already valid XML.
 */
import { makePackage } from '#converter/package/testing/makePackage.ts';

// Slides as files bring them, built by short functions: `openSlide(box('a') + box('b'))`. A point is 12,700 units.

const emu = 12_700;
const tree = (content: string): string =>
  `<p:cSld><p:spTree><p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/>${content}</p:spTree></p:cSld>`;
const color = (name: string, value: string): string => `<a:${name}><a:srgbClr val="${value}"/></a:${name}>`;
const font = '<a:latin typeface="Arial"/><a:ea typeface=""/><a:cs typeface=""/>';
/**
 * The format asks for at least three entries in each style list of a theme, so one is repeated.
 * `phClr` stands for the colour that a shape's style reference brings along.
 */
const fills = '<a:solidFill><a:schemeClr val="phClr"/></a:solidFill>'.repeat(3);
/**
 * A line holds a single fill, so one of the three equal ones is cut out again.
 */
const lines = `<a:ln w="12700">${fills.slice(0, fills.length / 3)}</a:ln>`.repeat(3);
/**
 * The schema fixes this order. The accents differ, from `000010` for accent 1 to `000060` for
 * accent 6, so a colour tells which accent it came from.
 */
const colors = [
  color('dk1', '000000') + color('lt1', 'FFFFFF') + color('dk2', '111111') + color('lt2', 'EEEEEE'),
  ...[1, 2, 3, 4, 5, 6].map((number) => color(`accent${number}`, `0000${number}0`)),
  color('hlink', '0000FF') + color('folHlink', '800080'),
].join('');
const theme = `<a:theme name="t"><a:themeElements><a:clrScheme name="c">${colors}</a:clrScheme><a:fontScheme name="f"><a:majorFont>${font}</a:majorFont><a:minorFont>${font}</a:minorFont></a:fontScheme><a:fmtScheme name="f"><a:fillStyleLst>${fills}</a:fillStyleLst><a:lnStyleLst>${lines}</a:lnStyleLst><a:effectStyleLst>${'<a:effectStyle><a:effectLst/></a:effectStyle>'.repeat(3)}</a:effectStyleLst><a:bgFillStyleLst>${fills}</a:bgFillStyleLst></a:fmtScheme></a:themeElements></a:theme>`;

/**
 * `look` has to close the opening tag itself, as in `algn="ctr">`. When it is empty, a half-open
 * tag is left that is not valid XML, and the replacement takes it out. Run sizes count hundredths
 * of a point, so the default is 10 points.
 */
export const p = (text: string, look = '', run = 'sz="1000"'): string =>
  `<a:p><a:pPr ${look}</a:pPr><a:r><a:rPr ${run}/><a:t>${text}</a:t></a:r></a:p>`.replace('<a:pPr </a:pPr>', '');

export interface BoxLook {
  /** In points. */
  place?: readonly [x: number, y: number, width: number, height: number];
  /** Attributes and children of the body properties. */
  body?: string;
  list?: string;
  placeholder?: string;
  geometry?: string;
  more?: string;
}

/** A shape with a text, which has no insets. */
export function box(paragraphs: string, look: BoxLook = {}): string {
  // The default `body` is just the bracket that ends the opening tag, so any other `body` must
  // bring it too. It can't name an inset again, since the four are already written and XML forbids
  // the same attribute twice.
  const { place = [0, 0, 100, 50], body = '>', list = '', placeholder = '', more = '' } = look;
  const [x, y, cx, cy] = place.map((length) => length * emu);
  const { geometry = '<a:prstGeom prst="rect"><a:avLst/></a:prstGeom>' } = look;
  return `<p:sp><p:nvSpPr><p:cNvPr id="2" name="b"/><p:cNvSpPr/><p:nvPr>${placeholder}</p:nvPr></p:nvSpPr><p:spPr><a:xfrm><a:off x="${x}" y="${y}"/><a:ext cx="${cx}" cy="${cy}"/></a:xfrm>${geometry}${more}</p:spPr><p:txBody><a:bodyPr lIns="0" tIns="0" rIns="0" bIns="0" ${body}</a:bodyPr><a:lstStyle>${list}</a:lstStyle>${paragraphs}</p:txBody></p:sp>`;
}

/** A table whose rows are 20 points high and whose columns are 50 wide. */
export function table(style: string, rows: readonly (readonly string[])[], look = 'firstRow="1" bandRow="1"'): string {
  // A cell that starts with an angle bracket goes in as it is and must be a whole `a:tc`; other
  // text is wrapped with `p`.
  const cells = rows.map(
    (row) =>
      `<a:tr h="${20 * emu}">${row.map((cell) => (cell.startsWith('<') ? cell : `<a:tc><a:txBody><a:bodyPr/><a:lstStyle/>${p(cell)}</a:txBody><a:tcPr/></a:tc>`)).join('')}</a:tr>`,
  );
  // The first row decides the number of columns, so there must be at least one row. A column is 50
  // * 12,700 = 635,000 units wide.
  const columns = rows[0]!.map(() => `<a:gridCol w="${50 * emu}"/>`);
  return `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="4" name="t"/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr><p:xfrm><a:off x="0" y="0"/><a:ext cx="1" cy="1"/></p:xfrm><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/table"><a:tbl><a:tblPr ${look}><a:tableStyleId>{${style}}</a:tableStyleId></a:tblPr><a:tblGrid>${columns.join('')}</a:tblGrid>${cells.join('')}</a:tbl></a:graphicData></a:graphic></p:graphicFrame>`;
}

export interface DeckLook {
  layout?: string;
  master?: string;
  /** The styles of the master's texts, and the style of all texts. */
  txStyles?: string;
  defaultStyle?: string;
  /** Another layout, with its attributes. */
  otherLayout?: string;
  /** What stands on further slides. */
  others?: readonly string[];
}

/** The file of a presentation with one slide, or more. */
export function slideFile(
  shapes: string,
  { layout = '', master = '', txStyles = '', defaultStyle = '', otherLayout, others = [] }: DeckLook = {},
): Uint8Array {
  // Every slide uses this first layout; of the slides and the master, only the master links to the
  // other one.
  const links = { l: ['slideLayout', 'ppt/l.xml'] } as const;
  const slides = others.map((content, at) => [`s${at}`, `ppt/s${at}.xml`, `<p:sld>${tree(content)}</p:sld>`] as const);
  // Slide ids start at 256, the lowest the format allows. The first slide has it, so `others[0]`
  // gets 257 and the part `ppt/s0.xml`.
  const entries = slides.map(([id], at) => `<p:sldId id="${257 + at}" r:id="${id}"/>`).join('');
  // An empty `otherLayout` still makes a blank second layout; only `undefined` leaves it out.
  // `layoutId` is also the switch further down, because spreading an empty string adds nothing.
  const layoutId = otherLayout === undefined ? '' : '<p:sldLayoutId id="2147483650" r:id="o"/>';
  return makePackage({
    'ppt/presentation.xml': {
      text: `<p:presentation><p:sldMasterIdLst><p:sldMasterId id="2147483648" r:id="m"/></p:sldMasterIdLst><p:sldIdLst><p:sldId id="256" r:id="s"/>${entries}</p:sldIdLst><p:sldSz cx="9144000" cy="6858000"/><p:notesSz cx="6858000" cy="9144000"/><p:defaultTextStyle>${defaultStyle}</p:defaultTextStyle></p:presentation>`,
      links: {
        m: ['slideMaster', 'ppt/m.xml'],
        s: ['slide', 'ppt/s.xml'],
        ...Object.fromEntries(slides.map(([id, path]) => [id, ['slide', path] as const])),
      },
    },
    'ppt/m.xml': {
      text: `<p:sldMaster>${tree(master)}<p:clrMap bg1="lt1" tx1="dk1" bg2="lt2" tx2="dk2" accent1="accent1" accent2="accent2" accent3="accent3" accent4="accent4" accent5="accent5" accent6="accent6" hlink="hlink" folHlink="folHlink"/><p:sldLayoutIdLst><p:sldLayoutId id="2147483649" r:id="l"/>${layoutId}</p:sldLayoutIdLst><p:txStyles>${txStyles}</p:txStyles></p:sldMaster>`,
      links: { ...links, ...(layoutId && { o: ['slideLayout', 'ppt/o.xml'] }), t: ['theme', 'ppt/t.xml'] },
    },
    'ppt/t.xml': { text: theme },
    'ppt/l.xml': { text: `<p:sldLayout>${tree(layout)}</p:sldLayout>`, links: { m: ['slideMaster', 'ppt/m.xml'] } },
    ...(layoutId && {
      'ppt/o.xml': {
        text: `<p:sldLayout>${tree(otherLayout!)}</p:sldLayout>`,
        links: { m: ['slideMaster', 'ppt/m.xml'] },
      },
    }),
    'ppt/s.xml': { text: `<p:sld>${tree(shapes)}</p:sld>`, links },
    ...Object.fromEntries(slides.map(([, path, text]) => [path, { text, links }])),
  });
}
