/*
 * Connects the session's chat with its panel in the left menu. The start method builds the view
 * over the shared message store, hooks up its events, loads the messages the engine already holds
 * and then listens for new ones. A text typed in the view goes to the engine, while the store is
 * filled only from what the engine hands back, through the private add method.
 */
import type { Said } from '#pravik/common/api/Sharing.ts';
import { UserInfoParser } from '#pravik/common/base/UserInfoParser.ts';
import { ChatMessages } from '../../collection/ChatMessages.ts';
import type { Users } from '../../collection/Users.ts';
import { quietNotice } from '../../component/quietNotice.ts';
import { Controller } from '../../core/Controller.ts';
import type { FrameApi } from '../../core/engine.ts';
import { Chat as ChatView } from '../../view/chat/Chat.ts';

/** What the people of a session write to each other. */
export class Chat extends Controller {
  readonly messages = new ChatMessages();

  start(api: FrameApi, users: Users): void {
    const application = this.getApplication();
    const { leftMenu } = application.getController('LeftMenu')!;
    const view = new ChatView({ storeUsers: users, storeMessages: this.messages });
    leftMenu.setOptionsPanel('chat', view);
    this.addListeners({
      'Common.Views.Chat': {
        'chat:send': (text: string) => api.kwe_coAuthoringChatSendMessage(text),
        'chat:close': () => leftMenu.closeMenu(),
      },
      LeftMenu: {
        // It has a size once it is seen.
        'panel:show': (name: string) => {
          // Drawing waits for the first showing and happens once, since panelBox is set from then
          // on.
          if (name === 'chat' && !view.panelBox) view.render();
        },
      },
    });
    this.add(api.kwe_getChatMessages());
    api.kwe_registerCallback('kwe_onCoAuthoringChatReceiveMessage', (said: readonly Said[]) => {
      this.add(said);
      leftMenu.markCoauthOptions('chat');
      // A phone has no button there that could tell of news.
      const { user, message } = said.at(-1)!;
      // The last message of the batch stands for all of it: three at once give one notice, with
      // the third text.
      if (leftMenu.el.closest('.phone') && !leftMenu.isPanelVisible('chat'))
        quietNotice(
          `${UserInfoParser.getParsedName(user.name)}: ${message}`,
          application.getController('Viewport')!.boxSdk,
        );
    });
  }

  /**
   * Serves both the stored history and new arrivals, so parsedName is filled in the same way for
   * both.
   */
  private add(said: readonly Said[]): void {
    for (const { user, message } of said) {
      const { id: userid, name: username } = user;
      this.messages.add({ userid, username, parsedName: UserInfoParser.getParsedName(username), message });
    }
  }
}
