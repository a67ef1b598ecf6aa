import { c_oKweCollaborativeMarksShowType, type MarksShowType } from '../base/codes/editorNotices.ts';
import { loadUntilThere } from '../base/connection.ts';
import type { Steps } from '../base/steps.ts';
import { getUserColorById, setUserHues } from '../base/userColors.ts';
import type { ChangeColor } from '../history/changes/CChangesBase.ts';
import type { EditorMessage, Participant, SessionMessage } from '../history/coediting/sessionMessages.ts';
import type { MarkedPerson } from '../view/carets/PersonMark.ts';
import type { SharedPlaces } from '../view/carets/SharedPlaces.ts';
import { FingerprintTeller } from './FingerprintTeller.ts';

/** What an editor does for a document that several people have open. */
export interface SharedChanges {
  receive(message: SessionMessage): void;
  /**
   * Makes what has come and sends what is new, unless somebody is in the middle of something. When the page is left, all goes
   * out, whatever is under way.
   */
  tick(isLeaving?: boolean): void;
  readonly participants: readonly Participant[];
  /** The last entry of the session's list with changes that the document has. */
  readonly index: number;
  /** Something has come that the document does not have yet. */
  Have_OtherChanges(): boolean;
  /** Others see at once what the person does. Who saves for that holds what he has changed until then. */
  isFast?: boolean;
  settleLocks?(): void;
  /** Writes where the person is what he has typed for a place that is gone. */
  writeAgain(words: string): void;
  /** What the person has written and nobody else has yet. */
  getUnsentWords(messages?: number): string;
  /** The person has changed something that nobody else has yet. */
  readonly hasUnsent: boolean;
  /** Changes are on their way, and nobody has said yet that they are accepted. */
  readonly isUnderWay: boolean;
  /** Texts show what others have written, in a colour for each; the marks of what came before are taken away. */
  showMarks?(colorOf: ((member: string) => ChangeColor) | null, isOnlyLast: boolean): void;
}

export interface Said {
  readonly user: Participant['user'];
  readonly message: string;
}
/** Who had left before anybody learned the name. */
const unknownUser: Participant['user'] = { id: '', name: '' };

export type MakeShared = (tell: (message: EditorMessage) => void) => SharedChanges;

/** Milliseconds between two looks at what has come and what is to be sent. */
const tickMs = 100;
/** The same where changes go and come when the person saves. */
const autoSaveMs = 600_000;
/** So long a file waits for the answer to what was sent: then it holds the same as others have. */
const answerMs = 2000;
/** The least time between two messages about where the person is. */
const placeMs = 1000;

/** Once a page is really going, the pages around it no longer pass on what it says: the first of these comes before that. */
const leaving = ['beforeunload', 'pagehide'] as const;

/** A member's colour in the whole editor: in the list of people, on his caret and on his comments. */
const colorOf = ({ id, name }: Participant['user']): ChangeColor => getUserColorById(id, name, 1);

/** The open document's part in a session. Messages that come before its editor is ready wait. */
export class Sharing {
  /** Ends once others get what the person does, or once "kwe_onSharingLate" has said that it takes longer. */
  readonly told: Promise<void>;
  private changes: SharedChanges | null = null;
  private readonly early: SessionMessage[] = [];
  private timer: ReturnType<typeof setInterval> | null = null;
  private readonly ending = new AbortController();
  /** Everybody sees at once what anybody does. Otherwise changes go and come when the person saves. */
  private isFastNow = true;
  get isFast(): boolean {
    return this.isFastNow;
  }
  set isFast(isFast: boolean) {
    this.isFastNow = isFast;
    if (this.changes) this.changes.isFast = isFast;
  }
  private get isUnderWay(): boolean {
    return this.changes?.isUnderWay ?? false;
  }
  /** The person has saved: changes are exchanged until everybody has them. */
  private isExchanging = false;
  private hasNews = false;
  private isAutoSaved = true;
  private lastExchange = Date.now();

  constructor(
    load: () => Promise<MakeShared | null>,
    loadPlaces: () => Promise<SharedPlaces | null>,
    /** Begins to make the fingerprint of the document; null where it is not as others have it. */
    beginFingerprint: () => Steps<string> | null,
    private readonly own: (message: EditorMessage) => void,
    private readonly sendEvent: (name: string, ...args: unknown[]) => void,
  ) {
    this.fingerprints = new FingerprintTeller(
      () => (this.participants.length > 1 ? this.entry : null),
      beginFingerprint,
      (index, text) => own({ type: 'fingerprint', index, text }),
    );
    this.told = new Promise((tell) => void this.begin(load, loadPlaces, tell).then(tell));
  }

  private async begin(
    load: () => Promise<MakeShared | null>,
    loadPlaces: () => Promise<SharedPlaces | null>,
    tell: () => void,
  ): Promise<void> {
    const { signal } = this.ending;
    const onLate = (): void => {
      this.sendEvent('kwe_onSharingLate', true);
      tell();
    };
    const [make, places] = await Promise.all([
      loadUntilThere(load, onLate, signal),
      loadUntilThere(loadPlaces, onLate, signal),
    ]);
    if (!make || signal.aborted) return;
    this.places = places;
    try {
      this.start(make);
    } catch (error) {
      console.error('The document can’t be shared:', error);
      onLate();
      return;
    }
    this.sendEvent('kwe_onSharingLate', false);
  }
  private start(make: MakeShared): void {
    this.changes = make(this.own);
    this.changes.isFast = this.isFast;
    for (const message of this.early.splice(0)) this.receive(message);
    this.timer = setInterval(() => this.tick(), tickMs);
    document.addEventListener('visibilitychange', this.leave);
    for (const event of leaving) window.addEventListener(event, this.leave);
  }

  private readonly fingerprints: FingerprintTeller;
  private readonly tick = (): void => {
    this.tellPlace();
    this.fingerprints.follow();
    if (!this.isFast && !this.isExchanging) {
      this.changes?.settleLocks?.();
      if (this.isAutoSaved && Date.now() - this.lastExchange > autoSaveMs) this.exchange();
      return;
    }
    // Whoever tells people what they do must not take what comes for their own.
    const brings = this.changes?.Have_OtherChanges() === true;
    if (brings) this.sendEvent('kwe_onBeforeApplyChanges');
    this.changes?.tick();
    this.showMovedPlaces();
    if (brings) this.sendEvent('kwe_onApplyChanges');
    this.isExchanging = this.isUnderWay;
  };

  /** Takes at once what has come, where others' changes come by themselves. */
  takeNews(): void {
    if (this.isFast) this.tick();
  }

  /** A phone may never come back to a page that it hides. */
  private readonly leave = ({ type }: Event): void => {
    if (document.hidden || type !== 'visibilitychange') this.shareAll();
    else this.tick();
  };
  shareAll(): void {
    this.changes?.tick(true);
  }

  // The document's file

  /** The entry up to which somebody's file goes. */
  private keptEntry = 0;
  private readonly entriesOfFiles = new WeakMap<object, number>();

  /** The document holds more than the file that somebody has. */
  get isNewer(): boolean {
    const { changes } = this;
    return changes !== null && (changes.index > this.keptEntry || changes.hasUnsent || this.isUnderWay);
  }
  /** The last entry that the document holds; null while it holds something that is in no entry. */
  get entry(): number | null {
    return this.hasSharedAll && !this.changes?.Have_OtherChanges() ? this.changes!.index : null;
  }
  /** Ends when all that the person has done is in the list, or when that takes long. */
  async settle(): Promise<void> {
    this.exchange();
    for (let waited = 0; this.entry === null && waited < answerMs; waited += tickMs)
      await new Promise((resolve) => setTimeout(resolve, tickMs));
  }
  onFile(place: object): void {
    this.entriesOfFiles.set(place, this.changes?.index ?? 0);
  }
  onKept(place: object): void {
    this.keptEntry = Math.max(this.keptEntry, this.entriesOfFiles.get(place) ?? 0);
  }

  writeAgain(words: string): void {
    this.changes?.writeAgain(words);
  }

  getUnsentWords(messages?: number): string {
    return this.changes?.getUnsentWords(messages) ?? '';
  }

  sendPicture(name: string, bytes: Uint8Array): void {
    this.own({ type: 'picture', name, bytes });
  }

  // Where people are

  places: SharedPlaces | null = null;
  private toldPlace: string | null = null;
  private toldAt = 0;
  private readonly placed = new Set<string>();

  /** Others may not know yet what stands where the person is: the place goes when they have all. */
  private tellPlace(): void {
    if (!this.places || Date.now() - this.toldAt < placeMs || !this.hasSharedAll) return;
    const cursor = this.places.own();
    if (cursor === this.toldPlace) return;
    this.toldPlace = cursor;
    this.toldAt = Date.now();
    this.own({ type: 'cursor', cursor: cursor ?? '' });
  }

  /** Where others have gone: that means the document with what they have done there. */
  private readonly movedPlaces = new Map<string, string | null>();
  private showMovedPlaces(): void {
    if (this.isFast && this.changes?.Have_OtherChanges()) return;
    for (const [member, place] of this.movedPlaces) this.places?.show(member, place);
    this.movedPlaces.clear();
  }

  /** Sends what is new, and takes what has come. */
  exchange(): void {
    this.isExchanging = true;
    this.hasNews = false;
    this.lastExchange = Date.now();
    this.tick();
  }
  setAutoSave(isOn: boolean): void {
    this.isAutoSaved = isOn;
  }
  /** Others have all that the person has done. */
  get hasSharedAll(): boolean {
    return this.changes !== null && !this.changes.hasUnsent && !this.isUnderWay;
  }

  /** What the host wants plug-ins to show its servers. */
  token: string | undefined;

  receive(message: SessionMessage): void {
    if (message.type === 'session') this.token = message.token;
    if (!this.changes) {
      this.early.push(message);
      return;
    }
    if (message.type === 'kept') {
      this.keptEntry = Math.max(this.keptEntry, message.index);
      this.sendEvent('kwe_onDocumentModifiedChanged', this.isNewer);
      return;
    }
    this.changes.receive(message);
    switch (message.type) {
      case 'session':
      case 'participants':
        this.followParticipants();
        break;
      case 'cursor':
        this.movedPlaces.set(message.member, message.cursor || null);
        this.showMovedPlaces();
        // Who shows for the first time has only now begun to hear of places.
        if (!this.placed.has(message.member)) this.toldPlace = null;
        this.placed.add(message.member);
        break;
      case 'saveChanges':
        this.sendEvent('kwe_onDocumentModifiedChanged', true);
        if (this.isFast || this.isExchanging || this.hasNews) break;
        this.hasNews = true;
        this.sendEvent('kwe_onCollaborativeChanges');
        break;
      case 'message': {
        const said = { message: message.message, user: this.userOf(message.member) ?? unknownUser };
        this.said.push(said);
        this.sendEvent('kwe_onCoAuthoringChatReceiveMessage', [said]);
        break;
      }
      case 'connection':
        this.sendEvent('kwe_onSessionConnection', message.isLost);
    }
  }

  // People

  get participants(): readonly Participant[] {
    return this.changes?.participants ?? [];
  }
  private members: string[] = [];
  private followParticipants(): void {
    const members = this.participants.map(({ member }) => member);
    for (const { member, user } of this.participants) this.known.set(member, user);
    setUserHues(
      new Map(this.participants.flatMap(({ user, hue }) => (hue === undefined ? [] : [[user.id || user.name, hue]]))),
    );
    for (const member of this.members) {
      if (members.includes(member)) continue;
      this.movedPlaces.delete(member);
      this.places?.show(member, null);
    }
    this.members = members;
    this.sendEvent('kwe_onAuthParticipantsChanged', this.participants);
  }
  /** Who has gone keeps the name for what he has done. */
  private readonly known = new Map<string, Participant['user']>();
  userOf(id: string): Participant['user'] | undefined {
    return this.known.get(id);
  }
  /** How a member's marks show him. */
  readonly findPerson = (id: string): MarkedPerson | null => {
    const user = this.userOf(id);
    if (!user) return null;
    const { r, g, b } = colorOf(user);
    return { name: user.name, color: `rgb(${r}, ${g}, ${b})` };
  };
  /** Has letters of others show whose they are as they arrive. */
  showMarks(type: MarksShowType): void {
    const { None, LastChanges } = c_oKweCollaborativeMarksShowType;
    // Behind letters, a pale tone.
    const colorOfMember = (member: string): ChangeColor => {
      const { id, name } = this.userOf(member) ?? { id: member, name: '' };
      return getUserColorById(id, name);
    };
    this.changes?.showMarks?.(type === None ? null : colorOfMember, type === LastChanges);
  }
  /** What people have written to each other so far. */
  readonly said: Said[] = [];
  say(message: string): void {
    this.own({ type: 'message', message });
  }

  end(): void {
    this.ending.abort();
    if (this.timer) clearInterval(this.timer);
    document.removeEventListener('visibilitychange', this.leave);
    for (const event of leaving) window.removeEventListener(event, this.leave);
  }
}
