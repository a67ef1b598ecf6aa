/*
 * Holds small packages as plain data: each key is the path of a part, with its XML and the links
 * to other parts. A link's name is the `r:id` that the XML uses, and its value gives the kind and
 * the path of the target. Tests open these as they are or derive others by replacing pieces of the
 * text, so exact spelling and order within the strings matter. `floatingBox` makes a run to be put
 * into a paragraph of a text document.
 */
import type { MadePart } from '#converter/package/testing/makePackage.ts';

// Small documents of each kind, as the parts of their packages.

const tree = (content = ''): string =>
  `<p:cSld><p:spTree><p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/>${content}</p:spTree></p:cSld>`;
/**
 * In EMU, 914,400 to an inch: one inch from the left and the top, eight wide and one high, on a
 * slide of 10 by 7.5 inches. Tests click by these measures. The letters have 40 points, as `sz`
 * counts hundredths.
 */
const shape = `<p:sp><p:nvSpPr><p:cNvPr id="2" name="Text"/><p:cNvSpPr txBox="1"/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="914400" y="914400"/><a:ext cx="7315200" cy="914400"/></a:xfrm><a:prstGeom prst="rect"/></p:spPr><p:txBody><a:bodyPr/><a:p><a:r><a:rPr sz="4000"/><a:t>First slide</a:t></a:r></a:p></p:txBody></p:sp>`;
/**
 * The slide leads to its layout and the layout to its master. The layout reuses the shape of the
 * slide as a title placeholder, so a new slide has its title in the same place.
 */
export const presentation: Record<string, MadePart> = {
  'ppt/presentation.xml': {
    text: '<p:presentation><p:sldMasterIdLst><p:sldMasterId id="2147483648" r:id="m"/></p:sldMasterIdLst><p:sldIdLst><p:sldId id="256" r:id="s"/></p:sldIdLst><p:sldSz cx="9144000" cy="6858000"/><p:notesSz cx="6858000" cy="9144000"/></p:presentation>',
    links: { m: ['slideMaster', 'ppt/m.xml'], s: ['slide', 'ppt/s.xml'] },
  },
  'ppt/m.xml': {
    text: `<p:sldMaster>${tree()}<p:clrMap bg1="lt1" tx1="dk1" bg2="lt2" tx2="dk2"/><p:sldLayoutIdLst><p:sldLayoutId id="2147483649" r:id="l"/></p:sldLayoutIdLst></p:sldMaster>`,
    links: { l: ['slideLayout', 'ppt/l.xml'] },
  },
  'ppt/l.xml': {
    text: `<p:sldLayout>${tree(shape.replace('<p:nvPr/>', '<p:nvPr><p:ph type="title"/></p:nvPr>'))}</p:sldLayout>`,
    links: { m: ['slideMaster', 'ppt/m.xml'] },
  },
  'ppt/s.xml': { text: `<p:sld>${tree(shape)}</p:sld>`, links: { l: ['slideLayout', 'ppt/l.xml'] } },
};

/**
 * The elements of a sheet are written without a prefix, so the namespace has to be the default
 * one.
 */
const sheets = 'xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"';
/**
 * The first sheet has one cell and the second has none, which lets a test tell them apart. The row
 * has to stay on one line, because the pattern that replaces it does not reach across line breaks.
 */
export const spreadsheet: Record<string, MadePart> = {
  'xl/workbook.xml': {
    text: `<workbook ${sheets}><sheets><sheet name="Costs" sheetId="1" r:id="one"/><sheet name="More" sheetId="2" r:id="two"/></sheets></workbook>`,
    links: { one: ['worksheet', 'xl/one.xml'], two: ['worksheet', 'xl/two.xml'] },
  },
  'xl/one.xml': {
    text: `<worksheet ${sheets}><sheetData><row r="1"><c r="A1"><v>40</v></c></row></sheetData></worksheet>`,
  },
  'xl/two.xml': { text: `<worksheet ${sheets}><sheetData/></worksheet>` },
};

export const letter: Record<string, MadePart> = {
  'word/document.xml': {
    text: '<w:document><w:body><w:p><w:r><w:t>Letter</w:t></w:r></w:p></w:body></w:document>',
  },
};

/**
 * An inch has 914,400 EMU and 25.4 mm, which makes exactly 36,000 for each millimetre.
 */
const emuPerMM = 36_000;
/** A run with a blue box that floats over the page; places and sizes in millimetres, its line in EMU. */
export function floatingBox(id: number, x: number, y: number, width = 30, line?: number): string {
  // The height is always 20 mm, or 720,000 EMU; the default width of 30 mm gives 1,080,000. The
  // anchor and the shape both need the size, and sharing the string keeps them equal.
  const extent = `cx="${width * emuPerMM}" cy="${20 * emuPerMM}"`;
  // Only a `line` that was left out means no outline; 0 still writes one, with a width of 0.
  const outline =
    line === undefined ? '' : `<a:ln w="${line}"><a:solidFill><a:srgbClr val="000000"/></a:solidFill></a:ln>`;
  // The id is also the height in the stack, so of two boxes that overlap the one with the higher
  // id lies on top. Text does not flow around them.
  return `<w:r><w:drawing>
  <wp:anchor distT="0" distB="0" distL="0" distR="0" simplePos="0" relativeHeight="${id}" behindDoc="0" locked="0"
    layoutInCell="1" allowOverlap="1"><wp:simplePos x="0" y="0"/>
    <wp:positionH relativeFrom="page"><wp:posOffset>${x * emuPerMM}</wp:posOffset></wp:positionH>
    <wp:positionV relativeFrom="page"><wp:posOffset>${y * emuPerMM}</wp:posOffset></wp:positionV>
    <wp:extent ${extent}/><wp:wrapNone/><wp:docPr id="${id}" name="Box ${id}"/>
    <a:graphic><a:graphicData uri="http://schemas.microsoft.com/office/word/2010/wordprocessingShape">
      <wps:wsp><wps:cNvSpPr/><wps:spPr><a:xfrm><a:off x="0" y="0"/><a:ext ${extent}/></a:xfrm>
        <a:prstGeom prst="rect"><a:avLst/></a:prstGeom><a:solidFill><a:srgbClr val="4472C4"/></a:solidFill>${outline}
      </wps:spPr><wps:bodyPr/></wps:wsp>
    </a:graphicData></a:graphic></wp:anchor></w:drawing></w:r>`;
}

/**
 * 2 by 1.5 inches, the same as the extent of the drawing that holds the picture.
 */
const photoPlace = '<a:xfrm><a:ext cx="1828800" cy="1371600"/></a:xfrm><a:prstGeom prst="rect"/>';
/** It shows `word/media/photo.png`. */
export const letterWithPhoto: Record<string, MadePart> = {
  'word/document.xml': {
    text: `<w:document><w:body><w:p><w:r><w:t>Letter</w:t></w:r></w:p><w:p><w:r><w:drawing><wp:inline><wp:extent cx="1828800" cy="1371600"/><wp:docPr id="1" name="a"/><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/picture"><pic:pic><pic:nvPicPr><pic:cNvPr id="1" name="a"/><pic:cNvPicPr/></pic:nvPicPr><pic:blipFill><a:blip r:embed="photo"/><a:stretch><a:fillRect/></a:stretch></pic:blipFill><pic:spPr>${photoPlace}</pic:spPr></pic:pic></a:graphicData></a:graphic></wp:inline></w:drawing></w:r></w:p></w:body></w:document>`,
    links: { photo: ['image', 'word/media/photo.png'] },
  },
};
