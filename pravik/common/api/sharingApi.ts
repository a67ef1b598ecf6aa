import type { MarksShowType } from '../base/codes/editorNotices.ts';
import { methodsOf } from '../base/methods.ts';
import type { Participant } from '../history/coediting/sessionMessages.ts';
import { c_oEditorId } from '../xml/XmlWriterContext.ts';
import type { EditorApiBase } from './EditorApiBase.ts';
import type { Said } from './Sharing.ts';

/** Milliseconds after which the editor may have heard that the document is shared. */
const untilTold = 20;

/**
 * Several people in the open document. "kwe_onAuthParticipantsChanged" (participants) tells who is there,
 * "kwe_onSessionConnection" (isLost) how the way to them is, "kwe_onCollaborativeChanges" that changes wait to be taken.
 */
export const sharingApi = methodsOf<EditorApiBase>()({
  /** Everybody who has the document open, this person among them; nobody without a session. */
  kwe_getParticipants(): readonly Participant[] {
    return this.sharing?.participants ?? [];
  },
  kwe_isShared(): boolean {
    return this.sharing !== null;
  },
  sharePicture(name: string, bytes: Uint8Array): void {
    this.sharing?.sendPicture(name, bytes);
  },
  /**
   * Ends once others get what the person does: what was changed before would stay here alone. Where that takes longer,
   * "kwe_onSharingLate" (isLate) has said so, and nobody changes anything until it says that it is over.
   */
  async kwe_whenShared(): Promise<void> {
    while (!this.sharing) await new Promise((resolve) => setTimeout(resolve, untilTold));
    await this.sharing.told;
  },
  /** Ends when the list has what the person has done, as far as that goes quickly: a file is made of the document then. */
  async kwe_finishSharing(): Promise<void> {
    await this.finishChanges();
    await this.sharing?.settle();
  },
  /** Tells others what they don't have yet, at once: the page may go. */
  kwe_shareAll(): void {
    this.sharing?.shareAll();
  },
  /** The last entry of the session's list that the document holds; null while it holds something else, too. */
  kwe_getSharedEntry(): number | null {
    return this.sharing?.entry ?? null;
  },
  /** Changes go and come at once, or when the person saves. */
  kwe_SetFastCollaborative(isFast: boolean): void {
    if (!this.sharing) return;
    this.sharing.isFast = isFast;
    if (isFast) this.sharing.exchange();
  },
  /** Whether changes that go when the person saves also go by themselves after some minutes. */
  kwe_setAutoSaveGap(gap: number): void {
    this.sharing?.setAutoSave(gap > 0);
  },
  /** Texts can show who has written what. */
  kwe_hasChangeMarks(): boolean {
    return this.editorId !== c_oEditorId.Spreadsheet;
  },
  SetCollaborativeMarksShowType(type: MarksShowType): void {
    this.sharing?.showMarks(type);
  },
  /** Whether others have all that the person has done: then nothing gets lost with this page. */
  kwe_hasSharedAll(): boolean {
    return this.sharing?.hasSharedAll ?? false;
  },
  kwe_getChatMessages(): readonly Said[] {
    return this.sharing?.said ?? [];
  },
  /** What comes, the own messages too, is "kwe_onCoAuthoringChatReceiveMessage" (messages). */
  kwe_coAuthoringChatSendMessage(text: string): void {
    this.sharing?.say(text);
  },
  /**
   * Whether another editor with the same list can take the place of this one: the person is in the middle of nothing, and what
   * they have asked for is there.
   */
  kwe_canBeReplaced(): boolean {
    return !this.isAsking() && !this.isBusy(false) && this.waitingChanges.isEmpty && !this.unfinished().length;
  },
  /** Writes where the person is what he has typed for a place that is gone. */
  kwe_writeAgain(words: string): void {
    this.sharing?.writeAgain(words);
  },
  /**
   * What the person has written and nobody else has: it goes with the document. Answers to all but the last messages may still be
   * on their way here.
   */
  kwe_getUnsentWords(messages?: number): string {
    return this.sharing?.getUnsentWords(messages) ?? '';
  },
  /** Where the person is, for that other editor. */
  kwe_getOwnPlace(): string | null {
    return this.sharing?.places?.own() ?? null;
  },
  kwe_goOnAt(place: string): void {
    this.sharing?.places?.goOnAt(place);
  },
  /** Scrolls to where another person is; nothing happens where nobody knows that. */
  kwe_showPerson(member: string): void {
    this.sharing?.places?.goTo(member);
  },
});
