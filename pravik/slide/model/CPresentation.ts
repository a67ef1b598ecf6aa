import { c_oMainTables } from '../../common/base/codes/binary/mainTables.ts';
import {
  historyitem_Presentation_AddNotesMaster,
  historyitem_Presentation_AddSlide,
  historyitem_Presentation_AddSlideMaster,
  historyitem_Presentation_RemoveSlide,
  historyitem_Presentation_RemoveSlideMaster,
} from '../../common/base/codes/historyItems.ts';
import { History } from '../../common/base/globals.ts';
import { addMethods, type MethodsBeyond } from '../../common/base/methods.ts';
import { type Keeping, type KeptItems, keptOf } from '../../common/base/records/keptItems.ts';
import { CPres } from '../../common/format/masters/CPres.ts';
import type { Timer } from '../../common/format/masters/redrawSlide.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { registerChange } from '../../common/history/changes/CChangesBase.ts';
import { CChangesContentBase } from '../../common/history/changes/CChangesContentBase.ts';
import type { DrawingMarks } from '../../common/interaction/overlay/DrawingMarks.ts';
import type { CDocumentContentBase } from '../../word/content/CDocumentContentBase.ts';
import { CDocument } from '../../word/document/CDocument.ts';
import type { CStyles } from '../../word/styles/CStyles.ts';
import { SlideTableStyles } from '../binary/knownTableStyles.ts';
import { presentationCoEditing } from '../coediting/presentationCoEditing.ts';
import { CommentMarks, presentationComments } from '../comments/presentationComments.ts';
import type { CommentAuthor } from '../comments/slideComments.ts';
import { presentationGuides } from '../guides/presentationGuides.ts';
import type { ViewProperties } from '../guides/ViewProperties.ts';
import { showLoop } from '../show/showLoop.ts';
import type { CNotesMaster } from './CNotesMaster.ts';
import type { CShowPr } from './CShowPr.ts';
import type { MasterSlide } from './MasterSlide.ts';
import { pastedSlides } from './pastedSlides.ts';
import { englishPrompts, type PlaceholderPrompts } from './placeholderPrompts.ts';
import { presentationLayout } from './presentationLayout.ts';
import { presentationNotes } from './presentationNotes.ts';
import { presentationPointer } from './presentationPointer.ts';
import { presentationReading } from './presentationReading.ts';
import { presentationTexts } from './presentationTexts.ts';
import type { Slide } from './Slide.ts';
import { slideCommands } from './slideCommands.ts';
import { slideDrawings } from './slideDrawings.ts';
import { slideFooters } from './slideFooters.ts';
import { slideInsertion } from './slideInsertion.ts';
import { slideLinkPlaces } from './slideLinkPlaces.ts';
import { slideLists } from './slideLists.ts';
import { slideObjects } from './slideObjects.ts';
import { slideSizes } from './slideSize.ts';
import { slideTables } from './slideTables.ts';
import { slideThemes } from './slideThemes.ts';

abstract class SlidesChange extends CChangesContentBase<CPresentation, Slide> {
  protected private_GetChangedArray(): Slide[] {
    return this.Class.Slides;
  }
  /** What slides are made after may have changed while it was away. */
  protected override private_OnChange({ cSld }: Slide, _position: number, isAdded: boolean): void {
    if (isAdded) for (const drawing of cSld.spTree) drawing.handleUpdateTheme();
  }
}
class CChangesPresentationAddSlide extends SlidesChange {}
class CChangesPresentationRemoveSlide extends SlidesChange {}
/** A master that came with a slide. */
class CChangesPresentationAddSlideMaster extends CChangesContentBase<CPresentation, MasterSlide> {
  protected private_GetChangedArray(): MasterSlide[] {
    return this.Class.slideMasters;
  }
}
class CChangesPresentationAddNotesMaster extends CChangesContentBase<CPresentation, CNotesMaster> {
  protected private_GetChangedArray(): CNotesMaster[] {
    return this.Class.notesMasters;
  }
}
registerChange(historyitem_Presentation_AddNotesMaster, CChangesPresentationAddNotesMaster);
class CChangesPresentationRemoveSlideMaster extends CChangesPresentationAddSlideMaster {}
registerChange(historyitem_Presentation_AddSlideMaster, CChangesPresentationAddSlideMaster);
registerChange(historyitem_Presentation_RemoveSlideMaster, CChangesPresentationRemoveSlideMaster);
registerChange(historyitem_Presentation_AddSlide, CChangesPresentationAddSlide);
registerChange(historyitem_Presentation_RemoveSlide, CChangesPresentationRemoveSlide);

const groups = [
  pastedSlides,
  presentationCoEditing,
  presentationLayout,
  presentationComments,
  presentationGuides,
  presentationNotes,
  presentationPointer,
  presentationReading,
  presentationTexts,
  showLoop,
  slideCommands,
  slideDrawings,
  slideFooters,
  slideInsertion,
  slideObjects,
  slideLinkPlaces,
  slideLists,
  slideSizes,
  slideTables,
  slideThemes,
] as const;

export interface CPresentation extends MethodsBeyond<CDocument, typeof groups> {}

/**
 * A presentation. Its slides are its pages, and its texts stand in drawings: the text with the cursor takes the same
 * commands as that of a document, and there is none beside them.
 */
export class CPresentation extends CDocument {
  override bPresentation = true;
  Slides: Slide[] = [];
  slideMasters: MasterSlide[] = [];
  notesMasters: CNotesMaster[] = [];
  /** What the presentation says about itself. */
  pres = new CPres();
  /** The size of the slides in millimetres. */
  Width = 254;
  Height = 190.5;
  /** How broad the lines of the notes are, where these are shown. */
  notesWidth: number | null = null;
  /** What empty placeholders ask for. */
  prompts: PlaceholderPrompts = englishPrompts;
  /** The text that had the cursor when the screen was last brought up to date. */
  shownTarget: CDocumentContentBase | null = null;
  readonly globalTableStyles: CStyles = new SlideTableStyles(this);
  /** What lies over the drawings, and under the pointer. */
  hoveredMarks: DrawingMarks | null = null;
  /** The slide behind those that were cut out, until somebody turns to any slide. */
  slideBehindCut: Slide | null = null;
  /** Slides that were seen as a whole are so in their new size, too. */
  isSizeNew = false;
  /** The theme or the layout of slides has changed since they were painted. */
  isLookNew = false;
  /** The slides whose frames a command has given sizes that go with their texts. */
  framed: readonly Slide[] = [];
  // The slides that are painted next after that: the shown one, those before it and those behind.
  startChangeThemeTimeOutId: Timer = null;
  backChangeThemeTimeOutId: Timer = null;
  forwardChangeThemeTimeOutId: Timer = null;
  /** The names that files have for the styles of tables, by the ids of these. */
  tableStyleGuids: Record<string, string> = {};
  DefaultTableStyleId: string | null = null;
  CommentAuthors: CommentAuthor[] & Keeping = [];
  readonly commentMarks = new CommentMarks();
  /** How it is shown, with what nothing here interprets of the same part. */
  properties: ({ showPr: CShowPr | null } & Keeping) | null = null;
  /** How it is shown to those who edit it. */
  viewProperties: ViewProperties | null = null;
  /** The lines of the grid are seen; files have no place for that. */
  isGridShown = false;
  /** Main tables of the binary that nothing here interprets: they go back as they came. */
  kept: KeptItems | undefined = undefined;

  constructor() {
    super();
    // The text of a table takes from its style no more than that says.
    this.globalTableStyles.Default.TextPr = new CTextPr();
    this.globalTableStyles.Default.ParaPr = new CParaPr();
  }

  get showPr(): CShowPr | null {
    return this.properties?.showPr ?? null;
  }
  get defaultTextStyle(): CPres['defaultTextStyle'] {
    return this.pres.defaultTextStyle;
  }

  override getPackageParts(): Uint8Array | undefined {
    return keptOf(this).find(({ item }) => (item & 255) === c_oMainTables.PackageParts)?.bytes;
  }

  override IsDocumentEditor(): boolean {
    return false;
  }
  override Get_Theme(): CTheme {
    return this.slideMasters[0]?.Theme ?? this.theme;
  }
  GetSlideIndex(slide: object): number {
    return this.Slides.indexOf(slide as Slide);
  }

  insertSlide(position: number, slide: Slide): void {
    const at = Math.min(Math.max(0, position), this.Slides.length);
    if (History.CanAddChanges()) History.Add(new CChangesPresentationAddSlide(this, at, [slide], true));
    this.Slides.splice(at, 0, slide);
    slide.presentation = this;
  }

  addSlideMaster(master: MasterSlide): void {
    const at = this.slideMasters.length;
    if (History.CanAddChanges()) History.Add(new CChangesPresentationAddSlideMaster(this, at, [master], true));
    this.slideMasters.push(master);
    for (const one of [master, ...master.sldLayoutLst]) one.presentation = this;
    if (master.Theme) master.Theme.presentation = this;
  }

  addNotesMaster(master: CNotesMaster): void {
    const at = this.notesMasters.length;
    History.Add(new CChangesPresentationAddNotesMaster(this, at, [master], true));
    this.notesMasters.push(master);
  }

  removeSlideMaster(position: number, count: number): void {
    const masters = this.slideMasters.slice(position, position + count);
    if (!masters.length) return;
    if (History.CanAddChanges()) History.Add(new CChangesPresentationRemoveSlideMaster(this, position, masters, false));
    this.slideMasters.splice(position, masters.length);
  }

  removeSlide(position: number): Slide | null {
    const slide = this.Slides[position];
    if (!slide) return null;
    if (History.CanAddChanges()) History.Add(new CChangesPresentationRemoveSlide(this, position, [slide], false));
    this.Slides.splice(position, 1);
    return slide;
  }
}
addMethods(CPresentation, groups);
