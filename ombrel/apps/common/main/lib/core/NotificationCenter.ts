import { Events } from './Events.ts';
import { Common } from './namespaces.ts';

declare module './namespaces.ts' {
  interface Common {
    NotificationCenter: NotificationHub;
  }
}

/** The one place where modules that don't know each other exchange events, named "area:event". */
export class NotificationHub extends Events {
  /** A hub class with more members, for scripts that have no classes of their own. */
  static extend(members: object): typeof NotificationHub {
    class Extended extends NotificationHub {}
    Object.assign(Extended.prototype, members);
    return Extended;
  }
}

export function defineNotificationCenter(common: Partial<Common>): NotificationHub {
  if (common.NotificationCenter) throw new Error('Native Common.NotificationCenter instance already defined.');
  return (common.NotificationCenter = new NotificationHub());
}

export const NotificationCenter = defineNotificationCenter(Common);
