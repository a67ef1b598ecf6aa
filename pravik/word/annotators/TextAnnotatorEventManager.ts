/*
 * Carries messages between the annotator and the plug-ins. The text of a paragraph goes out with
 * the id of its state, and an answer is let in only while that id is the latest, so a content
 * change in between makes it void. A plug-in that starts is told of the paragraphs one by one by
 * its own notifier, while send tells of changed ones and strikes them off the lists of notifiers
 * still at work. Cursor moves are told as the difference from the ranges kept at the move before.
 */
import { CActionOnTimerBase } from '../../common/base/CActionOnTimerBase.ts';
import { g_kwe_plugins, g_oTableId } from '../../common/base/globals.ts';
import type { CPluginsManager } from '../../common/plugins/CPluginsManager.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { RangesByHandler } from './CustomMarks.ts';
import type { CustomTextAnnotator } from './CustomTextAnnotator.ts';
import type { MarkedStretch } from './paragraphText.ts';

type Given = Readonly<Record<string, unknown>>;

/** A plug-in can mark text for several reasons: each has a name. */
const named = 'AnnotationName:';
/**
 * A guid "g1" with the name "spelling" gives "g1AnnotationName:spelling"; without a name, or with
 * an empty one, it is "g1" alone. The annotator's stopPlugin finds a plug-in's handlers by this
 * same form.
 */
export const getHandlerId = ({ guid, name }: Given): string =>
  typeof name === 'string' && name ? `${String(guid)}${named}${name}` : String(guid);
const getGuid = (handlerId: string): string => handlerId.split(named)[0]!;
/**
 * Without a name the key is left out altogether, so that spreading the result adds nothing to a
 * message.
 */
const nameOf = (handlerId: string): { name?: string } => {
  const [, name] = handlerId.split(named);
  return name === undefined ? {} : { name };
};

const paragraphText = 'onParagraphText';

/**
 * Gives a list of one or none, so that flatMap drops what is malformed and keeps the rest. The ids
 * 7 and "7" become the same range, and a length of 0 is let through.
 */
function parseHighlightTextRange(given: unknown): MarkedStretch[] {
  const { id, start, length } = (given ?? {}) as Given;
  const isId = typeof id === 'string' || typeof id === 'number';
  return isId && Number.isInteger(start) && Number.isInteger(length) && Number(length) >= 0
    ? [{ rangeId: String(id), start: Number(start), length: Number(length) }]
    : [];
}

/** Tells a plug-in that has just started of the paragraphs that there are. */
export class PluginStartupNotifier extends CActionOnTimerBase<[]> {
  /**
   * Keeps the order in which the paragraphs were given, which is the order of telling. The
   * manager's send deletes from it too.
   */
  readonly paragraphs = new Set<string>();

  constructor(
    readonly guid: string,
    private readonly manager: TextAnnotatorEventManager,
    paragraphs: readonly Paragraph[],
  ) {
    super();
    for (const paragraph of paragraphs) this.paragraphs.add(paragraph.GetId());
  }

  protected OnBegin(): void {}
  protected IsContinue(): boolean {
    return this.paragraphs.size > 0;
  }
  protected DoAction(): void {
    // The first id is taken off before it is told, so each step shortens the list even where the
    // paragraph is no longer found.
    const [id] = this.paragraphs;
    this.paragraphs.delete(id!);
    const paragraph = g_oTableId.Get_ById<Paragraph>(id!);
    if (paragraph) this.manager.sendTo(paragraph, this.guid);
  }
  protected override OnEnd(): void {
    this.manager.startedPlugins.delete(this.guid);
  }
}

/** Speaks with the plug-ins that check a text. */
export class TextAnnotatorEventManager {
  /** The state of each paragraph that was sent last: an answer to an older one comes too late. */
  readonly sendPara = new Map<string, string>();
  /**
   * Only those that are still being told of their first paragraphs; a notifier takes itself out at
   * its end.
   */
  readonly startedPlugins = new Map<string, PluginStartupNotifier>();
  /**
   * One counter serves all paragraphs, so no two states share an id.
   */
  private lastState = 0;
  private curParagraph: Paragraph | null = null;
  private curRanges: RangesByHandler = new Map();

  constructor(private readonly textAnnotator: CustomTextAnnotator) {}

  private get host(): CPluginsManager | null {
    return g_kwe_plugins as CPluginsManager | null;
  }
  /**
   * Without a plug-in manager nothing is told.
   */
  private tell(name: string, data: unknown, guids: readonly string[] | null, excluded: readonly string[] = []): void {
    this.host?.onPluginEvent2(name, data, guids, false, false, excluded);
  }
  hasPluginListeners(): boolean {
    return (this.host?.onPluginEvent2(paragraphText, undefined, null, false, true).length ?? 0) > 0;
  }

  /**
   * Sending a paragraph again unchanged keeps its state, so answers to either message are
   * accepted.
   */
  getRecalcId(paragraphId: string): string {
    return this.sendPara.get(paragraphId) ?? this.newState(paragraphId);
  }
  newState(paragraphId: string): string {
    const state = String(++this.lastState);
    this.sendPara.set(paragraphId, state);
    return state;
  }

  start(guid: string, paragraphs: readonly Paragraph[]): void {
    const notifier = new PluginStartupNotifier(guid, this, paragraphs);
    // Entered before it begins, so that its OnEnd finds the entry to delete.
    this.startedPlugins.set(guid, notifier);
    notifier.Begin();
  }
  stop(guid: string): void {
    this.startedPlugins.get(guid)?.Stop();
    this.startedPlugins.delete(guid);
  }

  /**
   * Carries no annotations, unlike send.
   */
  sendTo(paragraph: Paragraph, guid: string): void {
    const paragraphId = paragraph.GetId();
    const { text } = this.textAnnotator.getEventObject(paragraph);
    this.tell(paragraphText, { paragraphId, recalcId: this.getRecalcId(paragraphId), text }, [guid]);
  }
  /** Whoever has marked something there hears where that is now. */
  send(paragraph: Paragraph): void {
    // Spares reading the paragraph when nobody listens.
    if (!this.hasPluginListeners()) return;
    const paragraphId = paragraph.GetId();
    const { text, ranges } = this.textAnnotator.getEventObject(paragraph);
    const about = { paragraphId, recalcId: this.getRecalcId(paragraphId), text };
    // What goes out below is the current text, so a plug-in that is still starting needn't get
    // this paragraph a second time.
    for (const notifier of this.startedPlugins.values()) notifier.paragraphs.delete(paragraphId);
    const marked = new Map<string, object[]>();
    // Handlers of one plug-in that differ only in name share one message, in which each annotation
    // carries its name. A stretch from 4 to 7 is told as start 4, length 3. One with a missing end
    // is left out, though its plug-in still gets the message.
    for (const [handlerId, own] of ranges) {
      const guid = getGuid(handlerId);
      const annotations = marked.get(guid) ?? [];
      marked.set(guid, annotations);
      for (const [id, { start, end }] of own)
        if (start !== undefined && end !== undefined)
          annotations.push({ id, start, length: end - start, ...nameOf(handlerId) });
    }
    for (const [guid, annotations] of marked) this.tell(paragraphText, { ...about, annotations }, [guid]);
    // Those who got their annotations are excluded here, or they would hear of the same text
    // twice.
    this.tell(paragraphText, about, null, [...marked.keys()]);
  }

  /** A plug-in says what it wants marked in a paragraph. */
  onResponse(given: Given): void {
    const { type, guid, paragraphId, recalcId, ranges } = given;
    if (!guid || type !== 'highlightText' || typeof paragraphId !== 'string' || !Array.isArray(ranges)) return;
    // Compared as strings, so a plug-in may send the id back as a number. A paragraph without a
    // state matches no answer.
    if (this.sendPara.get(paragraphId) !== String(recalcId)) return;
    // An empty list is an answer too: it clears what this handler had marked there.
    const stretches = ranges.flatMap(parseHighlightTextRange);
    this.textAnnotator.highlightTextResponse(getHandlerId(given), paragraphId, stretches);
  }
  /**
   * Needs no state id, because ranges are named by id and not by offsets that could be out of
   * date.
   */
  removeRange(given: Given): void {
    const { guid, paragraphId, rangeId, all } = given;
    if (!guid || typeof paragraphId !== 'string') return;
    const marks = this.textAnnotator.getMarks();
    if (all === true) marks.removeAllRanges(paragraphId, getHandlerId(given));
    else if (rangeId !== undefined) marks.removeRange(paragraphId, getHandlerId(given), String(rangeId));
  }

  /** The cursor has moved: plug-ins hear of the stretches that it has left, and then of those that it is in. */
  onCurrentRanges(paragraph: Paragraph | null, ranges: RangesByHandler): void {
    const { curParagraph, curRanges } = this;
    const tellOf = (name: string, place: Paragraph | null, from: RangesByHandler, other: RangesByHandler): void => {
      for (const [handlerId, own] of from)
        for (const rangeId of own.keys()) {
          // A range is passed over only if it is on both sides in the same paragraph, since equal
          // ids in two paragraphs are different stretches. Going from ranges a and b to b and c
          // tells of leaving a and entering c.
          if (paragraph === curParagraph && other.get(handlerId)?.has(rangeId)) continue;
          this.tell(name, { paragraphId: place?.GetId(), rangeId, ...nameOf(handlerId) }, [getGuid(handlerId)]);
        }
    };
    tellOf('onBlurAnnotation', curParagraph, curRanges, ranges);
    tellOf('onFocusAnnotation', paragraph, ranges, curRanges);
    // Stored only after both rounds, which compare with the former place.
    this.curParagraph = paragraph;
    this.curRanges = ranges;
  }
  /**
   * Each handler gets one message with all of its ranges at that place.
   */
  onClick(paragraph: Paragraph, ranges: RangesByHandler): void {
    for (const [handlerId, own] of ranges)
      this.tell(
        'onClickAnnotation',
        { paragraphId: paragraph.GetId(), ranges: [...own.keys()], ...nameOf(handlerId) },
        [getGuid(handlerId)],
      );
  }
}
