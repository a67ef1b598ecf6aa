/*
 * Translates shading kinds to names and back through two maps built once from `c_oKweShd`; an
 * unknown kind or name gives undefined.
 */
import { c_oKweShd, type ShadingKind } from '../base/codes/textFormatting.ts';

/**
 * Lowers the first letter only: 'DiagCross' gives 'diagCross'.
 */
const nameOf = (key: string): string => key[0]!.toLowerCase() + key.slice(1);
const names = new Map<number, string>(Object.entries(c_oKweShd).map(([key, kind]) => [kind, nameOf(key)]));
const kinds = new Map(Object.entries(c_oKweShd).map(([key, kind]) => [nameOf(key), kind]));

/** The name of a shading's pattern in files. */
export const ToXml_ST_Shd = (kind: number): string | undefined => names.get(kind);

export const FromXml_ST_Shd = (name: string): ShadingKind | undefined => kinds.get(name);
