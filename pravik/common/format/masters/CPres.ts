import { bool, byte, long, nested } from '../../base/records/kinds.ts';
import { formatRecord } from '../base/formatRecord.ts';
import { textListStyle } from '../text/TextListStyle.ts';

/** The size of the notes pages, in EMU. */
export class CNotesSz extends formatRecord({ cx: long, cy: long }) {}

/** What a presentation says about itself as a whole. */
export class CPres extends formatRecord({
  defaultTextStyle: textListStyle,
  NotesSz: nested<CNotesSz>(() => CNotesSz),
  attrAutoCompressPictures: bool,
  attrBookmarkIdSeed: long,
  attrCompatMode: bool,
  attrConformance: byte,
  attrEmbedTrueTypeFonts: bool,
  attrFirstSlideNum: long,
  attrRemovePersonalInfoOnSave: bool,
  attrRtl: bool,
  attrSaveSubsetFonts: bool,
  attrServerZoom: long,
  attrShowSpecialPlsOnTitleSld: bool,
  attrStrictFirstAndLastChars: bool,
}) {}
