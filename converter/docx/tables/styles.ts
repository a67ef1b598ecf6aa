/*
 * Translates the styles of a document between XML and binary: the default properties, the latent
 * styles and the styles themselves. The lists for paragraph, text and table properties come from
 * other modules and are shared by the defaults, the styles and the regions of table styles, so a
 * change to one of them shows in each of these. The default properties need a hand-written field,
 * as they are nested differently on the two sides.
 */
import {
  c_oSer_st,
  c_oSerLatentStyles as Latent,
  c_oSerProp_tblStylePrType as Region,
  styletype_Character,
  styletype_Numbering,
  styletype_Paragraph,
  styletype_Table,
  c_oSer_sts as T,
  TableStyleRegion,
} from '#pravik/common/base/codes/binary/documentProperties.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, content, type Field, group, List, placesOf, value } from '../../binary/List.ts';
import { choice, long, onOff, text } from '../../xml/scalars.ts';
import { paragraphProperties } from './paragraph.ts';
import { cellProperties, rowProperties, tableProperties } from './tableFormat.ts';
import { textProperties } from './text.ts';

/**
 * Formatting for one part of a table style, such as its first row. It takes the same five property
 * lists as a style does, but under codes of its own.
 */
const region = new List(items, [
  attribute('w:type', Region.Type, choice(TableStyleRegion)),
  group('w:pPr', Region.ParPr, paragraphProperties),
  group('w:rPr', Region.RunPr, textProperties),
  group('w:tblPr', Region.TblPr, tableProperties),
  group('w:trPr', Region.TrPr, rowProperties),
  group('w:tcPr', Region.TcPr, cellProperties),
]);

const kinds = {
  paragraph: styletype_Paragraph,
  character: styletype_Character,
  table: styletype_Table,
  numbering: styletype_Numbering,
};

const style = new List(items, [
  attribute('w:type', T.Type, choice(kinds)),
  attribute('w:default', T.Default, onOff),
  attribute('w:customStyle', T.Custom, onOff),
  attribute('w:styleId', T.Id, text),
  value('w:name', T.Name, text),
  value('w:aliases', T.Aliases, text),
  value('w:basedOn', T.BasedOn, text),
  value('w:next', T.Next, text),
  value('w:link', T.Link, text),
  value('w:autoRedefine', T.AutoRedefine, onOff),
  value('w:hidden', T.Hidden, onOff),
  value('w:uiPriority', T.UiPriority, long),
  value('w:semiHidden', T.SemiHidden, onOff),
  value('w:unhideWhenUsed', T.UnhideWhenUsed, onOff),
  value('w:qFormat', T.QFormat, onOff),
  value('w:locked', T.Locked, onOff),
  value('w:personal', T.Personal, onOff),
  value('w:personalCompose', T.PersonalCompose, onOff),
  value('w:personalReply', T.PersonalReply, onOff),
  group('w:pPr', T.ParaPr, paragraphProperties),
  group('w:rPr', T.TextPr, textProperties),
  group('w:tblPr', T.TablePr, tableProperties),
  group('w:trPr', T.RowPr, rowProperties),
  group('w:tcPr', T.CellPr, cellProperties),
  group('w:tblStylePr', T.TblStylePr, region),
]);

const latentException = new List(items, [
  attribute('w:name', Latent.Name, text),
  attribute('w:locked', Latent.Locked, onOff),
  attribute('w:uiPriority', Latent.UiPriority, long),
  attribute('w:semiHidden', Latent.SemiHidden, onOff),
  attribute('w:unhideWhenUsed', Latent.UnhideWhenUsed, onOff),
  attribute('w:qFormat', Latent.QFormat, onOff),
]);

/**
 * The def attributes apply to latent styles in general, and an exception overrides them for the
 * one style it names.
 */
const latentStyles = new List(
  items,
  [
    attribute('w:defLockedState', Latent.DefLockedState, onOff),
    attribute('w:defUIPriority', Latent.DefUIPriority, long),
    attribute('w:defSemiHidden', Latent.DefSemiHidden, onOff),
    attribute('w:defUnhideWhenUsed', Latent.DefUnhideWhenUsed, onOff),
    attribute('w:defQFormat', Latent.DefQFormat, onOff),
    attribute('w:count', Latent.Count, long),
    group('w:lsdException', Latent.Exception, latentException),
  ],
  true,
);

/** The default properties lie two elements deep in a file, and directly in the table. */
const defaults = (place: string, name: string, item: number, list: List): Field => ({
  items: [item],
  encode(out, framing, from) {
    // Follows the path through both outer elements. If one of them is missing, nothing is written
    // for this default.
    const found = from.find('w:docDefaults', place, name);
    if (found) group(name, item, list).encode(out, framing, found);
  },
  decode(input, _item, length, into) {
    // Text and paragraph defaults arrive as separate items but share this element. If the
    // paragraph item comes first, the second call finds the two children in the wrong order and
    // reverses them; with a single child the reversal changes nothing.
    const both = into.obtain('w:docDefaults');
    list.decode(input, length, both.obtain(place).obtain(name));
    // Files want that of text first, in whatever order the two come.
    if (both.children[0]?.name === 'w:pPrDefault') both.children.reverse();
  },
});

/**
 * The places put w:latentStyles before the styles in XML, although its field comes last. The
 * styles have an enclosing item in binary but no enclosing element in XML, hence content instead
 * of group.
 */
export const styleTable = new List(items, [
  ...placesOf('w:docDefaults', 'w:latentStyles', 'w:style'),
  defaults('w:rPrDefault', 'w:rPr', c_oSer_st.DefrPr, textProperties),
  defaults('w:pPrDefault', 'w:pPr', c_oSer_st.DefpPr, paragraphProperties),
  content(c_oSer_st.Styles, new List(items, [group('w:style', T.Style, style)], true)),
  group('w:latentStyles', c_oSer_st.LatentStyles, latentStyles),
]);
