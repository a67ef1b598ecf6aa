import { texts } from '../../../../common/main/lib/util/Locale.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.FormulaCheck', {
  errorUnknown: 'The formula has a function or a name that doesn’t exist',
});

/**
 * Why a formula that no cell shows would never hold; true where it may. What there was `before` stays as it is: it may hold in
 * other programs.
 */
export const checkNames = (api: Api, typed: string, before: readonly string[]): true | string =>
  before.includes(typed) || !api.kwe_isMeaningless(typed) || t.errorUnknown;
