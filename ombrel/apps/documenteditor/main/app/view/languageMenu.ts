import { MenuSimple } from '../../../../common/main/lib/component/menus/MenuSimple.ts';
import type { MenuAlign } from '../../../../common/main/lib/component/placement.ts';
import { InternalSettings } from '../../../../common/main/lib/util/InternalSettings.ts';

const recentKey = 'app-settings-recent-langs';

/** A menu of languages to search in, with those on top that were chosen last. */
export const languageMenu = (menuAlign: MenuAlign, maxHeight: number): MenuSimple =>
  new MenuSimple({
    menuAlign,
    maxHeight,
    search: true,
    searchFields: ['caption', 'captionEn'],
    recent: {
      key: recentKey,
      count: InternalSettings.get<number>(`${recentKey}-count`) ?? 5,
      offset: InternalSettings.get<number>(`${recentKey}-offset`) ?? 0,
      valueField: 'value',
    },
  });
