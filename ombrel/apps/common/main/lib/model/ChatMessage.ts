import { Model } from '../core/Model.ts';
import { Common } from '../core/namespaces.ts';

declare module '../core/namespaces.ts' {
  interface CommonModels {
    ChatMessage: typeof ChatMessage;
  }
}

export interface ChatMessageAttributes {
  /** 0 is what people write. */
  type: number;
  /** The person, not the connection. */
  userid: string | null;
  username: string;
  message: string;
  /** The name as people read it. */
  parsedName: string | undefined;
  usercolor: string | undefined;
  avatar: string | null | undefined;
  initials: string | undefined;
}

export class ChatMessage extends Model<ChatMessageAttributes> {
  override defaults(): Partial<ChatMessageAttributes> {
    return { type: 0, userid: null, username: '', message: '' };
  }
}

Common.Models.ChatMessage = ChatMessage;
