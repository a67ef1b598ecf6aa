import '../../../resources/styles/people.css';
import { UserInfoParser } from '#pravik/common/base/UserInfoParser.ts';
import { getUserInitials } from '#pravik/common/base/userInitials.ts';
import type { Participant } from '#pravik/common/history/coediting/sessionMessages.ts';
import type { Users } from '../../collection/Users.ts';
import { quietNotice } from '../../component/quietNotice.ts';
import { SynchronizeTip } from '../../component/SynchronizeTip.ts';
import { Controller } from '../../core/Controller.ts';
import type { FrameApi } from '../../core/engine.ts';
import { element, html } from '../../core/markup.ts';
import { ExternalUsers } from '../../util/ExternalUsers.ts';
import { texts } from '../../util/Locale.ts';
import { strings } from '../../util/strings.ts';
import { PeopleTools } from '../../view/people/PeopleTools.ts';
import { settingGroups } from '../frameParts.ts';
import { applyMode, chooseMarks, chooseMode, isFastMode, shownMarks } from './coauthMode.ts';
import type { SessionConfig } from './PeopleStart.ts';

const t = texts('Common.Controllers.People', {
  textNoConnection: 'No connection',
  tipNoConnection: 'Go on: others get your changes when the connection is back',
  textTaken: '{0} is working here. Please try again in a moment.',
  textSomebody: 'Somebody',
});

/** Who else has the document open, and how their changes come. */
export class People extends Controller {
  private api!: FrameApi;
  private users!: Users;
  private newsTip: SynchronizeTip | null = null;

  async start(api: FrameApi, { chat: hasChat }: SessionConfig): Promise<void> {
    const application = this.getApplication();
    this.api = api;
    this.users = application.collections['Common.Collections.Users'] as Users;
    this.showParticipants(api.kwe_getParticipants());
    const handlers = {
      kwe_onAuthParticipantsChanged: (participants: readonly Participant[]) => this.showParticipants(participants),
      kwe_onSessionConnection: (isLost: boolean) => this.showConnection(isLost),
      kwe_onCollaborativeChanges: () => this.showNews(),
      kwe_onLockedBy: (member: string) => this.showHolder(member),
    };
    for (const [event, handler] of Object.entries(handlers)) api.kwe_registerCallback(event, handler as never);
    this.addListeners({ 'Common.Views.Header': { 'user:goto': (member: string) => api.kwe_showPerson(member) } });
    applyMode(api, this.isAutoSaved);
    this.addTools(hasChat);
    if (!hasChat) return;
    const { Chat } = await import('../chat/Chat.ts');
    new Chat({ id: 'Common.Controllers.Chat', application }).start(api, this.users);
  }

  private get isAutoSaved(): boolean {
    const { customization } = this.getApplication().getController('Main')!.editorConfig;
    return customization?.autosave !== false;
  }

  private addTools(hasChat: boolean): void {
    const application = this.getApplication();
    const tools = new PeopleTools({
      isFast: isFastMode,
      marks: shownMarks,
      hasMarks: this.api.kwe_hasChangeMarks(),
      chooseMode: (isFast) => {
        chooseMode(this.api, isFast, this.isAutoSaved);
        this.newsTip?.close();
        this.newsTip = null;
      },
      chooseMarks: (marks) => chooseMarks(this.api, marks),
      ...(hasChat && { openChat: () => application.getController('LeftMenu')!.leftMenu.showMenu('chat') }),
    });
    tools.addTo(application.getController('Toolbar')!.toolbar);
    settingGroups.add(tools.settings);
  }

  private showParticipants(participants: readonly Participant[]): void {
    if (!participants.length) return;
    const records = participants.map(({ member, user, rights }) => ({
      id: member,
      idOriginal: user.id,
      username: user.name,
      color: ExternalUsers.getColor(user.id || user.name),
      online: true,
      view: rights === 'view',
      initials: getUserInitials(UserInfoParser.getParsedName(user.name)),
      avatar: user.picture ?? ExternalUsers.getImage(user.id),
    }));
    this.users.reset(records);
    const { _state: state } = this.getApplication().getController('Main')!;
    state.usersCount = this.users.getEditingCount();
    state.fastCoauth = isFastMode();
  }

  private showConnection(isLost: boolean): void {
    const header = this.getApplication().getController('Viewport')!.header.el;
    header.querySelector('.header-connection')?.remove();
    if (!isLost) return;
    const sign = html`<span class="header-connection" role="status" title="${t.tipNoConnection}">${t.textNoConnection}</span>`;
    header.querySelector('.header-name')?.append(element(sign));
  }

  /** Others' changes wait until the person saves. */
  private showNews(): void {
    const { btnSave } = this.getApplication().getController('Viewport')!.header;
    if (!btnSave || this.newsTip) return;
    const tip = new SynchronizeTip({ target: btnSave.cmpEl, placement: 'bottom', showLink: false });
    const end = (): void => {
      tip.close();
      this.newsTip = null;
    };
    tip.on('closeclick', end);
    btnSave.on('click', end);
    this.newsTip = tip.show();
  }

  private showHolder(member: string): void {
    const name = this.users.findUser(member)?.get('username') ?? t.textSomebody;
    const { boxSdk } = this.getApplication().getController('Viewport')!;
    quietNotice(strings.format(t.textTaken, UserInfoParser.getParsedName(name)), boxSdk);
  }
}
