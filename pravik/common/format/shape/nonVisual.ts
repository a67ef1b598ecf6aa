import {
  historyitem_CNvPr_SetDescr,
  historyitem_CNvPr_SetHlinkClick,
  historyitem_CNvPr_SetHlinkHover,
  historyitem_CNvPr_SetId,
  historyitem_CNvPr_SetIsHidden,
  historyitem_CNvPr_SetName,
  historyitem_CNvPr_SetTitle,
  historyitem_NvPr_SetIsPhoto,
  historyitem_NvPr_SetPh,
  historyitem_NvPr_SetUniMedia,
  historyitem_NvPr_SetUserDrawn,
  historyitem_Ph_SetHasCustomPrompt,
  historyitem_Ph_SetIdx,
  historyitem_Ph_SetOrient,
  historyitem_Ph_SetSz,
  historyitem_Ph_SetType,
  historyitem_UniNvPr_SetCNvPr,
  historyitem_UniNvPr_SetNvPr,
  historyitem_UniNvPr_SetUniSpPr,
} from '../../base/codes/historyItems.ts';
import {
  historyitem_type_CNvPr,
  historyitem_type_NvPr,
  historyitem_type_Ph,
  historyitem_type_UniNvPr,
} from '../../base/codes/objectTypes.ts';
import { registerObjectClass } from '../../base/ids/objectClasses.ts';
import type { Keeping } from '../../base/records/keptItems.ts';
import { bool, byte, long, nested, text } from '../../base/records/kinds.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { formatObject, ownedObject, recorded } from '../base/formatObject.ts';
import { formatRecord } from '../base/formatRecord.ts';
import { hyperlink } from '../CT_Hyperlink.ts';
import { CNvUniSpPr } from './CNvUniSpPr.ts';

/** What a drawing is called, and what it answers when it is clicked. */
export class CNvPr extends formatObject(historyitem_type_CNvPr, {
  /** The drawing's number in the file. */
  id: recorded(historyitem_CNvPr_SetId, long),
  name: recorded(historyitem_CNvPr_SetName, text, 'tellKeeper'),
  isHidden: recorded(historyitem_CNvPr_SetIsHidden, bool, 'tellKeeper'),
  /** What screen readers say in the drawing's place, and its heading. */
  descr: recorded(historyitem_CNvPr_SetDescr, text, 'tellKeeper'),
  title: recorded(historyitem_CNvPr_SetTitle, text, 'tellKeeper'),
  hlinkClick: recorded(historyitem_CNvPr_SetHlinkClick, hyperlink, 'tellKeeper'),
  hlinkHover: recorded(historyitem_CNvPr_SetHlinkHover, hyperlink, 'tellKeeper'),
}) {
  /** Whether the drawing belongs to a form. */
  form: boolean | null = null;

  /** A diagram saves its shapes anew only when something about them has changed. */
  tellKeeper(): void {
    const drawing = (this.parent as UniNvPr | null)?.parent as CGraphicObjectBase | null | undefined;
    drawing?.getKeeper?.()?.handleMemberDetails(drawing);
  }

  /** Takes what another drawing is called, but not its number. */
  setFromOther(other: CNvPr): void {
    other.fillObject(this as typeof other);
  }

  /** The copy is another drawing: it keeps its own number. */
  override fillObject(copy: this): void {
    (copy as Keeping).kept = (this as Keeping).kept;
    copy.setName(this.name);
    copy.setIsHidden(this.isHidden);
    copy.setDescr(this.descr);
    copy.setTitle(this.title);
    if (this.hlinkClick) copy.setHlinkClick(this.hlinkClick.createDuplicate());
    if (this.hlinkHover) copy.setHlinkHover(this.hlinkHover.createDuplicate());
  }
}
registerObjectClass(historyitem_type_CNvPr, () => new CNvPr());

/** The place that a drawing takes on its slide: a title, a text, a date. */
export class Ph extends formatObject(historyitem_type_Ph, {
  hasCustomPrompt: recorded(historyitem_Ph_SetHasCustomPrompt, bool),
  idx: recorded(historyitem_Ph_SetIdx, text),
  /** 1 stands for vertical. */
  orient: recorded(historyitem_Ph_SetOrient, byte),
  /** 0 stands for full, 1 for half and 2 for quarter size. */
  sz: recorded(historyitem_Ph_SetSz, byte),
  /** A `phType_` number. */
  type: recorded(historyitem_Ph_SetType, byte),
}) {}
registerObjectClass(historyitem_type_Ph, () => new Ph());

/**
 * The film or the sound that a picture plays: what it is, `VIDEO_FILE` or `AUDIO_FILE`, its file, and the milliseconds that
 * are left out at its start and at its end, as the file writes them.
 */
export class UniMedia extends formatRecord({ type: byte, media: text, start: text, end: text }) {}

export const VIDEO_FILE = 7;
export const AUDIO_FILE = 8;

/** What a drawing is to a presentation. */
export class NvPr extends formatObject(historyitem_type_NvPr, {
  isPhoto: recorded(historyitem_NvPr_SetIsPhoto, bool),
  userDrawn: recorded(historyitem_NvPr_SetUserDrawn, bool),
  ph: recorded(historyitem_NvPr_SetPh, ownedObject<Ph>()),
  unimedia: recorded(
    historyitem_NvPr_SetUniMedia,
    nested<UniMedia>(() => UniMedia),
  ),
}) {
  setUniMedia(media: UniMedia | null): void {
    this.setUnimedia(media);
  }
}
registerObjectClass(historyitem_type_NvPr, () => new NvPr());

/** Everything about a drawing that is not seen. */
export class UniNvPr extends formatObject(historyitem_type_UniNvPr, {
  cNvPr: recorded(historyitem_UniNvPr_SetCNvPr, ownedObject<CNvPr>()),
  nvPr: recorded(historyitem_UniNvPr_SetNvPr, ownedObject<NvPr>()),
  /** Only connectors have it. */
  nvUniSpPr: recorded(
    historyitem_UniNvPr_SetUniSpPr,
    nested<CNvUniSpPr>(() => CNvUniSpPr),
  ),
}) {
  /** What the reader and the writer of the drawing hand over with these properties. */
  locks: number | null = null;
  objectType: number | null = null;

  constructor() {
    super();
    this.setCNvPr(new CNvPr());
    this.setNvPr(new NvPr());
  }

  setUniSpPr(properties: CNvUniSpPr | null): void {
    this.setNvUniSpPr(properties);
  }
}
registerObjectClass(historyitem_type_UniNvPr, () => new UniNvPr());

/** A drawing, as far as it tells what it is called. */
export interface NamedDrawing {
  getCNvProps?(): CNvPr | null | undefined;
}

export const IsHiddenObj = (drawing: NamedDrawing): boolean => drawing.getCNvProps?.()?.isHidden === true;
