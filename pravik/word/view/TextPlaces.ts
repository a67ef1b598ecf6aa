/*
 * Writes the local cursor or selected drawing as a base64 text, and turns such texts from other
 * members into carets, names and frames over the pages. Text places are kept as tracked positions,
 * which are also registered with History.Positions. New places, page changes and lock changes
 * merely set a stale flag; the drawing waits until the carets call back before a painting. Writing
 * and reading share one field order (run id, offset, drawing id, then whatever a subclass adds),
 * so both sides have to change together.
 */
import { encodeBase64 } from '../../common/base/codecs/Base64.ts';
import { CollaborativeEditing, g_oTableId, History } from '../../common/base/globals.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { CCollaborativeChanges } from '../../common/history/coediting/CCollaborativeChanges.ts';
import type { TrackedPosition } from '../../common/history/TrackedPositions.ts';
import { ForeignCarets } from '../../common/view/carets/ForeignCarets.ts';
import type { FindPerson } from '../../common/view/carets/PersonMark.ts';
import type { SharedPlaces } from '../../common/view/carets/SharedPlaces.ts';
import type { kwe_docs_api } from '../api/kwe_docs_api.ts';
import type { CaretRecord } from '../paragraph/caret/paragraphCaret.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CEditorPage } from './CEditorPage.ts';
import { caretAt, isRun } from './caretAt.ts';
import { boxOf, framesOf } from './heldFrames.ts';

/** The cursors of others in a text. They stay with the words around them, whoever changes the text. */
export class TextPlaces implements SharedPlaces {
  /**
   * By member. These are the same arrays that History.Positions was given, so that a replaced one
   * can be handed back for removal.
   */
  protected readonly places = new Map<string, TrackedPosition>();
  /** The ids of the drawings that people have selected. */
  private readonly drawings = new Map<string, string>();
  /**
   * Members whose selected drawing has a frame now. They are visited once more after the drawing
   * is gone, to take the frame away.
   */
  private readonly framed = new Set<string>();
  /**
   * Members whose name is still to be shown for their latest place. The mark stays until a caret
   * or frame can really be placed.
   */
  private readonly moved = new Set<string>();
  private isStale = false;
  private readonly carets: ForeignCarets;
  protected readonly view: CEditorPage;

  constructor(api: kwe_docs_api) {
    const { WordControl: view } = api;
    this.view = view;
    // Functions rather than values, so that corners and scale are asked for at the time of use and
    // follow scrolling and zoom.
    const place = { cornerOf: (page: number) => view.cornerOf(page), scale: () => view.map.scale };
    const findPerson: FindPerson = (member) => api.sharing?.findPerson(member) ?? null;
    this.carets = new ForeignCarets(view.caret.element.parentElement!, place, findPerson, () => this.follow());
    view.m_oDrawingDocument.carets = this.carets;
    api.kwe_registerCallback('kwe_onPagesChanged', () => {
      this.isStale = true;
    });
    api.kwe_registerCallback('kwe_onLocksChanged', () => {
      this.isStale = true;
      view.OnScroll();
      api.tellHeldComments();
    });
  }

  /** The run with the cursor, and the place in it; then the drawing that is selected. */
  own(): string | null {
    const { m_oLogicDocument: document } = this.view;
    const isInText = Boolean(document?.targetContent);
    // While targetContent is set, the text place is told and not the drawing. Otherwise a selected
    // drawing takes the place of the text, and of several only the first is told.
    const drawing = isInText ? undefined : document?.getGraphicController(document.CurPage)?.getSelectedArray()[0];
    const place = drawing ? undefined : document?.Get_CursorLogicPosition()?.at(-1);
    const { Class: run, Position = 0 } = place ?? {};
    const writer = new CMemory();
    // All three fields are written even when they do not apply; otherwise the drawing id and what
    // writeMore adds would be read from the wrong spot.
    writer.WriteString2(isRun(run) ? run.Get_Id() : '');
    writer.WriteLong(isRun(run) ? Position : 0);
    writer.WriteString2(drawing?.Get_Id() ?? '');
    this.writeMore(writer);
    return encodeBase64(writer.data, 0, writer.pos, true);
  }
  /** Behind that, an editor says more of the place. */
  protected writeMore(_writer: CMemory): void {}
  /**
   * The reader stands just behind the drawing id, so an override reads exactly what its writeMore
   * wrote. It is null when the member's text was null.
   */
  protected readMore(_member: string, _reader: FT_Stream2 | null): void {}

  /**
   * Moves the local cursor to a place in the format of own. Nothing happens if the run is unknown
   * or its paragraph is no longer in the document; the drawing id is left unread.
   */
  goOnAt(text: string): void {
    const reader = new CCollaborativeChanges().GetStream(text);
    const run = g_oTableId.Get_ById(reader.GetString2());
    const paragraph = isRun(run) ? run.GetParagraph() : null;
    const path = paragraph?.IsUseInDocument() ? paragraph.Get_PosByElement(run as ParaRun) : null;
    if (!paragraph || !path) return;
    // The run may have become shorter since: offset 12 in a run of 8 elements becomes 8, its end.
    path.Add(Math.min(reader.GetLong(), (run as ParaRun).Content.length));
    const { m_oLogicDocument: document } = this.view;
    document?.RemoveSelection();
    paragraph.Set_ParaContentPos(path, true, -1, -1);
    paragraph.Document_SetThisElementCurrent(true);
    document?.reachCursor();
  }

  /**
   * Replaces everything known of the member; null clears it.
   */
  show(member: string, text: string | null): void {
    const old = this.places.get(member);
    if (old) History.Positions?.Remove(old);
    this.places.delete(member);
    const reader = text === null ? null : new CCollaborativeChanges().GetStream(text);
    const run = reader && g_oTableId.Get_ById(reader.GetString2());
    const Position = reader?.GetLong() ?? 0;
    if (isRun(run) && Position >= 0) {
      // The path from the document down to the run, with the run and offset as last entry, which
      // is the one caretAt reads.
      const position: TrackedPosition = [...run.GetDocumentPositionFromObject(), { Class: run, Position }];
      History.Positions?.Add(position);
      this.places.set(member, position);
      this.moved.add(member);
    }
    const drawing = reader?.GetString2();
    if (drawing) this.drawings.set(member, drawing);
    else this.drawings.delete(member);
    if (drawing) this.moved.add(member);
    this.readMore(member, reader);
    this.isStale = true;
    this.view.OnScroll();
  }

  /** Called before each painting: what has changed since may have moved the carets. */
  protected follow(): void {
    if (!this.isStale) return;
    this.isStale = false;
    const { carets, moved } = this;
    this.placeCarets(carets);
    // Both sets are needed: drawings has those to be framed, framed has those whose drawing may
    // have been dropped since and whose box is now null.
    for (const member of new Set([...this.framed, ...this.drawings.keys()])) {
      const box = boxOf(this.drawings.get(member));
      carets.frame(member, box);
      // Deleting answers true only while the mark is there, so the name appears once for each new
      // place and not at every pass.
      if (box && moved.delete(member)) carets.nameSoon(member);
      if (box) this.framed.add(member);
      else this.framed.delete(member);
    }
    this.frameHeld();
  }

  /** How carets show a place; null where they don't. */
  protected caretIn(_carets: ForeignCarets, place: TrackedPosition): CaretRecord | null {
    return caretAt(place);
  }
  protected placeCarets(carets: ForeignCarets): void {
    // Goes over a copy, because removing a target may change the list.
    for (const { Id } of [...carets.CollaborativeTargets])
      if (!this.places.has(Id)) carets.Collaborative_RemoveTarget(Id);
    for (const [member, position] of this.places) {
      const caret = this.caretIn(carets, position);
      // Only the caret goes. The position and its mark stay, so a later pass can show it once the
      // paragraph is laid out.
      if (!caret) {
        carets.Collaborative_RemoveTarget(member);
        continue;
      }
      const { X, Y, Height, PageNum, Transform } = caret;
      carets.Collaborative_UpdateTarget(member, member, X, Y, Height, PageNum, Transform);
      if (this.moved.delete(member)) carets.nameSoon(member);
    }
  }

  /**
   * The keys of the frames drawn in the last pass.
   */
  private heldFrames: string[] = [];
  /** What others hold until they save. */
  private frameHeld(): void {
    // Frames are numbered for each member: if "a" had "a 0" and "a 1" and now needs one frame, "a
    // 1" is missing from the new keys and is cleared below.
    const frames = [...(CollaborativeEditing?.heldByOthers?.() ?? [])].flatMap(([member, ids]) =>
      framesOf(ids).map((box, place) => ({ key: `${member} ${place}`, member, box })),
    );
    for (const { key, member, box } of frames) this.carets.frame(key, box, member);
    const keys = frames.map(({ key }) => key);
    for (const key of this.heldFrames) if (!keys.includes(key)) this.carets.frame(key, null);
    this.heldFrames = keys;
  }

  goTo(member: string): void {
    const place = this.carets.find(member);
    if (place) this.view.showPlace(place.x, place.y, place.size, place.page);
  }
}
