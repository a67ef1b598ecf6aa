/*
 * Keeps chat messages in a collection whose model is ChatMessage, so callers may pass finished
 * models or partial attribute records. Loading the module also registers the class in
 * Common.Collections.
 */
import { Collection } from '../core/Collection.ts';
import { Common } from '../core/namespaces.ts';
import { ChatMessage, type ChatMessageAttributes } from '../model/ChatMessage.ts';

declare module '../core/namespaces.ts' {
  interface CommonCollections {
    ChatMessages: typeof ChatMessages;
  }
}

export class ChatMessages extends Collection<ChatMessageAttributes, ChatMessage> {
  constructor(items: readonly (ChatMessage | Partial<ChatMessageAttributes>)[] = []) {
    super(items, { model: ChatMessage });
  }
}

Common.Collections.ChatMessages = ChatMessages;
