import { getUserColorById } from '#pravik/common/base/userColors.ts';
import { Gateway } from '../core/Gateway.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { Common } from '../core/namespaces.ts';

declare module '../core/namespaces.ts' {
  interface CommonUI {
    ExternalUsers: typeof ExternalUsers;
  }
}

export interface ExternalUser {
  id: string;
  name?: string;
  email?: string;
  image?: string | null;
}

interface UsersAnswer {
  c?: 'info' | 'mention';
  users?: readonly ExternalUser[];
}

const images = new Map<string, string | null>();
/** Who has been asked for already. */
const requested = new Set<string>();

/** What only the embedder knows of people: their pictures, and whom a comment can mention. */
export const ExternalUsers = {
  init(): void {
    Gateway.on('setusers', ({ c = 'mention', users = [] }: UsersAnswer = {}) => {
      if (c === 'info') for (const { id, image } of users) images.set(id, image ?? null);
      NotificationCenter.trigger('mentions:setusers', c, users);
    });
  },

  /** Asks for people. The answer comes as "mentions:setusers". */
  get(kind: 'info' | 'mention', ids?: string | readonly string[], from?: number, count?: number, text?: string): void {
    if (kind === 'mention') {
      Gateway.requestUsers({ c: kind, from, count, search: text });
      return;
    }
    const unknown = [ids ?? []].flat().filter((id) => id && !requested.has(id));
    for (const id of unknown) requested.add(id);
    if (unknown.length > 0) Gateway.requestUsers({ c: kind, id: unknown });
  },

  /** A person's picture; null for one without, and nothing while that is not known. */
  getImage: (id: string): string | null | undefined => images.get(id),

  getColor(id: string): string {
    const { r, g, b } = getUserColorById(id, null, 1);
    return `rgb(${r}, ${g}, ${b})`;
  },
};

Common.UI.ExternalUsers = ExternalUsers;
