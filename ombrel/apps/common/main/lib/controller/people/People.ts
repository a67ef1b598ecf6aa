/*
 * Connects the editor with the others who have the document open. start registers handlers on the
 * engine; from then on the engine's events drive everything: the list of participants sets the
 * header and this person's rights, waiting changes bring a tip at the save button, and conflicts
 * end in tellOf, which shows a notice, sometimes with a button that brings the lost work back. The
 * tools, the chat and the version list hang on the session's settings, and the last two are loaded
 * as separate parts. The user collection has to be there before the first participants are shown,
 * since names in notices come from it.
 */
import '../../../resources/styles/people.css';
import { loadUntilThere } from '#pravik/common/base/connection.ts';
import { UserInfoParser } from '#pravik/common/base/UserInfoParser.ts';
import { getUserInitials } from '#pravik/common/base/userInitials.ts';
import { viewerPage } from '#pravik/common/base/viewerPage.ts';
import type { Participant, SessionRights } from '#pravik/common/history/coediting/sessionMessages.ts';
import { c_oEditorId } from '#pravik/common/xml/XmlWriterContext.ts';
import type { Users } from '../../collection/Users.ts';
import { loadPart } from '../../component/loadPart.ts';
import { MenuManager } from '../../component/menus/MenuManager.ts';
import { ModalWindow } from '../../component/modalMask.ts';
import { type NoticeAction, quietNotice } from '../../component/quietNotice.ts';
import { SynchronizeTip } from '../../component/SynchronizeTip.ts';
import { Controller } from '../../core/Controller.ts';
import type { FrameApi } from '../../core/engine.ts';
import { element, html } from '../../core/markup.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { ExternalUsers } from '../../util/ExternalUsers.ts';
import { texts } from '../../util/Locale.ts';
import { strings } from '../../util/strings.ts';
import { PlacedWindow } from '../../view/PlacedWindow.ts';
import { PeopleTools } from '../../view/people/PeopleTools.ts';
import { settingGroups } from '../frameParts.ts';
import type { History } from '../history/History.ts';
import { applyMode, chooseMarks, chooseMode, isFastMode, shownMarks } from './coauthMode.ts';
import type { SessionConfig } from './PeopleStart.ts';
import { StrayTyping } from './StrayTyping.ts';

const t = texts('Common.Controllers.People', {
  textNoConnection: 'Offline',
  tipNoConnection: 'Go on: others get your changes when the connection is back',
  textOverruled: '{0} has changed the same at the same moment, and that holds now.',
  textOwnWords: 'You had written: {0}',
  textUseOwn: 'Use mine instead',
  textNothingLeft: '{0} has changed this since, so it stays as it is.',
  textRemoved: '{0} has removed the text that you were writing in.',
  textWriteAgain: 'Write my words here',
  textGone: '{0} has removed what you were changing.',
  textLocked: '{0} is changing this: wait until the changes are here.',
  textSomebody: 'Somebody else',
});

/** What had to give way to others a moment ago, and how it comes back. */
interface Overruled {
  /**
   * In milliseconds as Date.now() counts them. Until then a further conflict joins this one;
   * afterwards it starts a new collection.
   */
  readonly until: number;
  /**
   * One function for each conflict, oldest first; the button of the notice runs them all.
   */
  readonly useOwn: readonly (() => void)[];
  readonly words: readonly string[];
}

/** So long people can choose between what they and others have made of the same. */
const choiceMs = 30_000;
/** A notice shows so much of what they have written. */
const mostLetters = 200;

/** Who else has the document open, and how their changes come. */
export class People extends Controller {
  private api!: FrameApi;
  private users!: Users;
  /**
   * Null while no tip is shown, which is also what keeps a second one from opening.
   */
  private newsTip: SynchronizeTip | null = null;

  /**
   * This person's own id in the session, by which he is told apart from the other participants.
   */
  private member = '';

  /**
   * The fields are set before showParticipants is called, because it reads them. The chat comes
   * last: waiting for its part holds up nothing else here.
   */
  async start(api: FrameApi, { member, chat: hasChat, versions: hasVersions }: SessionConfig): Promise<void> {
    this.member = member;
    const application = this.getApplication();
    this.api = api;
    this.users = application.collections['Common.Collections.Users'] as Users;
    // In a workbook, others' changes wait while a dialog is open. Nobody waits until a message is read.
    const areDialogsPlaced = api.getEditorId() !== c_oEditorId.Spreadsheet;
    if (areDialogsPlaced) PlacedWindow.shared = api;
    // An open menu counts as a question in every editor, a dialog only in a workbook, since
    // elsewhere dialogs are handed to PlacedWindow.
    api.isAsking = () => MenuManager.isOpen() || (!areDialogsPlaced && ModalWindow.isAsking());
    this.showParticipants(api.kwe_getParticipants());
    const typing = new StrayTyping(application.getController('Viewport')!.boxSdk);
    api.isTyping = () => typing.isGoingOn && !api.isViewMode;
    /** What somebody types for a place that is gone is kept until he has another one. */
    const offerToWrite =
      (member: string | null, write: (words: string) => void) =>
      (wordsOf: () => string): void =>
        this.tellOf(t.textRemoved, member, { caption: t.textWriteAgain, run: () => write(wordsOf()) });
    // Keys may come over from the page around the editor. Nobody is known to have removed their
    // place, so the notice speaks of "Somebody else".
    const keys = viewerPage()?.takeTypedOn?.();
    if (keys)
      typing.goOn(
        keys,
        offerToWrite(null, (words) => api.kwe_writeAgain(words)),
      );
    // The keys are the very names of the engine's events: the loop below registers each under its
    // key, so renaming one cuts it off.
    const handlers = {
      kwe_onAuthParticipantsChanged: (participants: readonly Participant[]) => this.showParticipants(participants),
      kwe_onSessionConnection: (isLost: boolean) => this.showConnection(isLost),
      kwe_onCollaborativeChanges: () => this.showNews(),
      kwe_onOverruled: (member: string | null, useOwn?: (() => void) | null, words?: readonly string[]) =>
        this.tellOverruled(member, useOwn, words),
      kwe_onNothingLeft: (member: string | null) => this.tellOf(t.textNothingLeft, member),
      kwe_onRemoved: (member: string) => this.tellOf(t.textGone, member),
      // Without a function to write the words again, the notice appears with no button.
      kwe_onTextRemoved: (member: string, writeAgain?: (() => void) | null) =>
        this.tellOf(t.textRemoved, member, writeAgain ? { caption: t.textWriteAgain, run: writeAgain } : undefined),
      // Typing may still be going on here, so the offer is handed to StrayTyping, and the words
      // are read only when the button is pressed.
      kwe_onPlaceRemoved: (member: string, write: (words: string) => void) => typing.catch(offerToWrite(member, write)),
      kwe_onLocked: (member: string | null) => this.tellOf(t.textLocked, member),
      kwe_onApplyChanges: () => this.endNews(),
      kwe_onSaved: () => this.endNews(),
    };
    for (const [event, handler] of Object.entries(handlers)) api.kwe_registerCallback(event, handler as never);
    this.addListeners({ 'Common.Views.Header': { 'user:goto': (member: string) => api.kwe_showPerson(member) } });
    applyMode(api, this.isAutoSaved);
    this.addTools(hasChat, hasVersions);
    // Without chat its part is never loaded.
    if (!hasChat) return;
    const load = (): Promise<typeof import('../chat/Chat.ts')> => import('../chat/Chat.ts');
    const part = await loadUntilThere(load, () => undefined);
    if (part) new part.Chat({ id: 'Common.Controllers.Chat', application }).start(api, this.users);
  }

  /**
   * Only an explicit false turns it off; a host that says nothing gets automatic saving.
   */
  private get isAutoSaved(): boolean {
    const { customization } = this.getApplication().getController('Main')!.editorConfig;
    return customization?.autosave !== false;
  }

  private addTools(hasChat: boolean, hasVersions: boolean): void {
    const application = this.getApplication();
    const tools = new PeopleTools({
      isFast: isFastMode,
      marks: shownMarks,
      hasMarks: this.api.kwe_hasChangeMarks(),
      // The mode is noted in the state of Main as well, and a tip about waiting changes goes away,
      // as it belonged to the mode before.
      chooseMode: (isFast) => {
        chooseMode(this.api, isFast, this.isAutoSaved);
        application.getController('Main')!._state.fastCoauth = isFast;
        this.endNews();
      },
      chooseMarks: (marks) => chooseMarks(this.api, marks),
      ...(hasVersions && { openVersions: () => void this.openVersions() }),
      ...(hasChat && { openChat: () => application.getController('LeftMenu')!.leftMenu.showMenu('chat') }),
    });
    tools.addTo(application.getController('Toolbar')!.toolbar);
    settingGroups.add(tools.settings);
    // Without versions neither the left menu nor 'file:history' leads to them, so openVersions
    // can't be reached from here.
    if (!hasVersions) return;
    application.getController('LeftMenu')!.setMode({ hasVersions });
    NotificationCenter.on('file:history', () => void this.openVersions());
  }

  private history: Promise<History | null> | null = null;
  private async openVersions(): Promise<void> {
    // The promise is kept, not just the result, so two quick calls share one load and start runs
    // once.
    this.history ??= loadPart(() => import('../history/History.ts')).then((part) => {
      const made = part && new part.History({ id: 'Common.Controllers.History', application: this.getApplication() });
      made?.start(this.api);
      return made;
    });
    const history = await this.history;
    // A part that could not be loaded is forgotten, so that the next call tries again instead of
    // getting the same null.
    if (history) history.open();
    else this.history = null;
  }

  private showParticipants(participants: readonly Participant[]): void {
    // An empty list is ignored: the people shown last stay.
    if (!participants.length) return;
    // May be missing from the list; then the rights stay as they were, and only the mode of the
    // editor decides who is a reader.
    const own = participants.find(({ member }) => member === this.member);
    if (own) this.followRights(own.rights);
    const application = this.getApplication();
    const { header } = application.getController('Viewport')!;
    const main = application.getController('Main')!;
    // Who came to read goes on reading, whatever others let him do meanwhile.
    const isReader = own?.rights === 'view' || main.editorConfig.mode === 'view';
    if (header.appConfig) header.appConfig.canLiveView = isReader;
    // Somebody who opened the document in view mode counts as a viewer in his own list even when
    // his rights say more. The others are judged by their rights alone.
    const records = participants.map(({ member, user, rights }) => ({
      id: member,
      idOriginal: user.id,
      username: user.name,
      color: ExternalUsers.getColor(user.id || user.name),
      online: true,
      view: rights === 'view' || (isReader && member === this.member),
      initials: getUserInitials(UserInfoParser.getParsedName(user.name)),
      avatar: user.picture ?? ExternalUsers.getImage(user.id),
    }));
    this.users.reset(records);
    const { _state: state } = main;
    state.usersCount = this.users.getEditingCount();
    state.fastCoauth = isFastMode();
    // The header gives back a hint only at times; without one the shortcut hints need no update.
    const Save = header.onApiUsersChanged(state.usersCount);
    if (Save) application.getController('Common.Controllers.Shortcuts')?.updateShortcutHints({ Save });
  }

  /**
   * What Main was told last, so that letOnlyRead is called on a change and not with every list of
   * participants.
   */
  private mayOnlyRead = false;
  /** What others leave this person to do, which can change while he works. */
  private followRights(rights: SessionRights): void {
    // The old limit is lifted before the new one is set. From 'comment' to 'view', commenting ends
    // first and then reading begins; from 'view' to 'comment', letOnlyRead(false) comes before
    // letOnlyComment(true), so that it can't undo it.
    const main = this.getApplication().getController('Main')!;
    if (rights !== 'comment') main.letOnlyComment(false);
    // Who came to read has no tools for more.
    const mayOnlyRead = rights === 'view' && main.editorConfig.mode !== 'view';
    if (mayOnlyRead !== this.mayOnlyRead) main.letOnlyRead(mayOnlyRead);
    this.mayOnlyRead = mayOnlyRead;
    if (rights === 'comment') main.letOnlyComment(true);
  }

  private showConnection(isLost: boolean): void {
    const header = this.getApplication().getController('Viewport')!.header.el;
    // The old sign goes first in either case, so a loss that is told twice doesn't leave two
    // signs.
    header.querySelector('.header-connection')?.remove();
    if (!isLost) return;
    const sign = html`<span class="header-connection" role="status" title="${t.tipNoConnection}">${t.textNoConnection}</span>`;
    header.querySelector('.header-name')?.append(element(sign));
  }

  /** Others' changes wait until the person saves. */
  private showNews(): void {
    const { btnSave } = this.getApplication().getController('Viewport')!.header;
    // Many changes can come while one tip is open; they share it until endNews clears the field.
    if (!btnSave || this.newsTip) return;
    const tip = new SynchronizeTip({ target: btnSave.cmpEl, placement: 'bottom', showLink: false });
    tip.on('closeclick', () => this.endNews());
    this.newsTip = tip.show();
  }
  /**
   * Closing the tip, saving, applying the changes and choosing a mode all end here, so it has to
   * bear being called with no tip open.
   */
  private endNews(): void {
    this.newsTip?.close();
    this.newsTip = null;
  }

  /** After a time without connection, what others have changed meanwhile comes in several parts. */
  private overruled: Overruled = { until: 0, useOwn: [], words: [] };
  private tellOverruled(
    member: string | null,
    useOwn: (() => void) | null = null,
    newWords: readonly string[] = [],
  ): void {
    // With nothing to bring back there is no choice to offer, and what was collected before stays
    // untouched.
    if (!useOwn) {
      this.tellOf(t.textOverruled, member);
      return;
    }
    // A conflict at second 0 holds the collection open until second 30. Another at second 20 joins
    // it and moves the end to 50; one at second 60 would start afresh.
    const before = Date.now() < this.overruled.until ? this.overruled : { useOwn: [], words: [] };
    const all = [...before.useOwn, useOwn];
    const words = [...before.words, ...newWords];
    this.overruled = { until: Date.now() + choiceMs, useOwn: all, words };
    const run = (): void => {
      // Emptied before the functions run, so a conflict that they cause begins a new collection
      // and doesn't offer the old ones again.
      this.overruled = { until: 0, useOwn: [], words: [] };
      for (const one of all) one();
    };
    this.tellOf(t.textOverruled, member, { caption: t.textUseOwn, run }, words);
  }

  /** Why a step of this person does not stand. */
  private tellOf(text: string, member: string | null, action?: NoticeAction, ownWords: readonly string[] = []): void {
    // Null, an unknown member and one without a name all become "Somebody else".
    const name = (member && this.users.findUser(member)?.get('username')) || t.textSomebody;
    const { boxSdk } = this.getApplication().getController('Viewport')!;
    const told = strings.format(text, UserInfoParser.getParsedName(name));
    // Both may be wanted, in a list that two go on with: what has gone can be written elsewhere.
    const letters = Array.from(ownWords.join(', '));
    // The words are cut by code points, so an emoji isn't split into halves. Of 250 letters, 200
    // and an ellipsis are shown; exactly 200 stay whole.
    const seen = letters.slice(0, mostLetters).join('') + (letters.length > mostLetters ? '…' : '');
    const own = seen && ` ${strings.format(t.textOwnWords, seen)}`;
    // A notice with a button gets the same 30 seconds for which conflicts are collected; one
    // without is given no time.
    quietNotice(told + own, boxSdk, action && choiceMs, action);
  }
}
