/*
 * Turns a drawing canvas into the group of shapes that a text document holds. Groups are walked
 * recursively; shapes, connectors and pictures are rebuilt under other element names, while what
 * lies within their properties is taken over as it is. Texts are the exception: their paragraphs
 * and runs are written anew, with font, size, color and alignment translated.
 */
import { XmlElement, xml } from '../xml/XmlElement.ts';

// Drawings that older programs pasted from slides into texts: shapes as slides have them, their texts too.

const themeColors: Readonly<Record<string, string>> = {
  tx1: 'text1',
  tx2: 'text2',
  bg1: 'background1',
  bg2: 'background2',
  dk1: 'dark1',
  dk2: 'dark2',
  lt1: 'light1',
  lt2: 'light2',
  hlink: 'hyperlink',
  folHlink: 'followedHyperlink',
};
/**
 * Left is not listed, so such paragraphs get no alignment element.
 */
const alignments: Readonly<Record<string, string>> = { ctr: 'center', r: 'right', just: 'both', dist: 'distribute' };
/**
 * In hundredths of a point, so 18 points.
 */
const usualSize = 1800;

/**
 * A plain color goes before a named one. Names that are not in the table, such as accent1, stay
 * the same in both.
 */
function colorOf(fill: XmlElement | undefined): XmlElement | undefined {
  const plain = fill?.child('a:srgbClr')?.get('val');
  const named = fill?.child('a:schemeClr')?.get('val');
  if (plain) return xml('w:color', { 'w:val': plain });
  return named ? xml('w:color', { 'w:val': 'auto', 'w:themeColor': themeColors[named] ?? named }) : undefined;
}

function lookOf(from: XmlElement | undefined): XmlElement {
  const font = from?.child('a:latin')?.get('typeface');
  // From hundredths of a point to half points: 1800 / 50 is 36.
  const size = Math.round(Number(from?.get('sz') ?? usualSize) / 50);
  const isOn = (name: string): boolean => ['1', 'true'].includes(from?.get(name) ?? '');
  // A font that starts with "+" refers to the theme and is no real name, so it is left out.
  // Underlines of all kinds become single ones.
  return xml('w:rPr', {}, [
    font && !font.startsWith('+') ? xml('w:rFonts', { 'w:ascii': font, 'w:hAnsi': font }) : undefined,
    isOn('b') ? xml('w:b') : undefined,
    isOn('i') ? xml('w:i') : undefined,
    colorOf(from?.child('a:solidFill')),
    xml('w:sz', { 'w:val': size }),
    (from?.get('u') ?? 'none') === 'none' ? undefined : xml('w:u', { 'w:val': 'single' }),
  ]);
}

function paragraphOf(from: XmlElement): XmlElement {
  const alignment = alignments[from.child('a:pPr')?.get('algn') ?? ''];
  // Children without letters, such as a:pPr, give an empty list and vanish; breaks are handled
  // first, as they have no letters either.
  const runs = from.children.flatMap((item) => {
    const look = (): XmlElement => lookOf(item.child('a:rPr'));
    if (item.name === 'a:br') return xml('w:r', {}, look(), xml('w:br'));
    const letters = item.child('a:t')?.text;
    return letters ? xml('w:r', {}, look(), xml('w:t', { 'xml:space': 'preserve' }, letters)) : [];
  });
  // Said outright, so that spacing from the styles of the document does not stretch the text; 240
  // with "auto" is a single line.
  const spacing = xml('w:spacing', { 'w:before': 0, 'w:after': 0, 'w:line': 240, 'w:lineRule': 'auto' });
  const jc = alignment ? xml('w:jc', { 'w:val': alignment }) : undefined;
  return xml('w:p', {}, xml('w:pPr', {}, [spacing, jc]), runs);
}

/**
 * Attributes are copied, but the list of children is shared with the source: adding to one adds to
 * both.
 */
export function renamed(from: XmlElement, name: string): XmlElement {
  const element = new XmlElement(name);
  element.attributes.push(...from.attributes);
  element.children = from.children;
  return element;
}

/** What stands in the holder of non-visual properties, and the other parts, under the names that texts have for them. */
function parts(from: XmlElement, holder: string, names: Readonly<Record<string, string>>): XmlElement[] {
  // The order comes from the source, with the holder's children first, and not from the table.
  // What the table does not name is dropped.
  const all = [...(from.child(holder)?.children ?? []), ...from.children];
  return all.flatMap((child) => (child.name in names ? renamed(child, names[child.name]!) : []));
}

function shapeOf(from: XmlElement, holder: string): XmlElement {
  // Serves shapes and connectors alike; the caller says which holder to look in.
  const names = {
    'a:cNvPr': 'wps:cNvPr',
    'a:cNvSpPr': 'wps:cNvSpPr',
    'a:cNvCxnSpPr': 'wps:cNvCnPr',
    'a:spPr': 'wps:spPr',
    'a:style': 'wps:style',
  };
  const body = from.find('a:txSp', 'a:txBody');
  const settings = body?.child('a:bodyPr');
  const content = body && xml('w:txbxContent', {}, body.all('a:p').map(paragraphOf));
  // A shape without text gets no text box, but it does get wps:bodyPr, empty if need be.
  return xml('wps:wsp', {}, parts(from, holder, names), [
    content && xml('wps:txbx', {}, content),
    settings ? renamed(settings, 'wps:bodyPr') : xml('wps:bodyPr'),
  ]);
}

function pictureOf(from: XmlElement): XmlElement {
  const names = { 'a:blipFill': 'pic:blipFill', 'a:spPr': 'pic:spPr', 'a:style': 'pic:style' };
  const about = parts(from, 'a:nvPicPr', { 'a:cNvPr': 'pic:cNvPr', 'a:cNvPicPr': 'pic:cNvPicPr' });
  // The empty holder name matches no child, so just the picture's own children are looked through.
  return xml('pic:pic', {}, xml('pic:nvPicPr', {}, about), parts(from, '', names));
}

/** A canvas as the group that it is, or one of its groups. */
export function groupOfCanvas(from: XmlElement, name = 'wpg:wgp'): XmlElement {
  const names = { 'a:cNvPr': 'wpg:cNvPr', 'a:cNvGrpSpPr': 'wpg:cNvGrpSpPr', 'a:grpSpPr': 'wpg:grpSpPr' };
  // Members keep their order, which decides what covers what. Kinds not handled here are left out.
  const members = from.children.flatMap((child) => {
    if (child.name === 'a:sp') return shapeOf(child, 'a:nvSpPr');
    if (child.name === 'a:cxnSp') return shapeOf(child, 'a:nvCxnSpPr');
    if (child.name === 'a:pic') return pictureOf(child);
    return child.name === 'a:grpSp' ? groupOfCanvas(child, 'wpg:grpSp') : [];
  });
  return xml(name, {}, parts(from, 'a:nvGrpSpPr', names), members);
}
