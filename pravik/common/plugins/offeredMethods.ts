/*
 * Decides whether a plug-in's call by name may go ahead. A table gives each offered method one
 * check per argument and a mark if it changes the document; `refusalOf` looks a name up there and
 * returns the reason for a refusal, which the command queue throws before it touches the method.
 */
import { isMacroList } from '../macros/macroList.ts';

// What plug-ins may ask of an editor. Nothing else that it can do is theirs.

type Check = (value: unknown) => boolean;
const text: Check = (value) => typeof value === 'string';
const macros: Check = (value) => typeof value === 'string' && isMacroList(value);
/**
 * `record` is declared below, which works because this body first runs on a call, after the module
 * has loaded.
 */
const list: Check = (value) => Array.isArray(value) && value.every(record);
const record: Check = (value) => typeof value === 'object' && value !== null && !Array.isArray(value);
/**
 * [300, 200] and [0, 0] pass; [300], [-1, 5] and ["300", 200] don't, as `Number.isFinite` converts
 * nothing.
 */
const size: Check = (value) =>
  Array.isArray(value) && value.length === 2 && value.every((one) => Number.isFinite(one) && one >= 0);
const maybeSize: Check = (value) => value === undefined || value === null || size(value);

interface Offer {
  readonly args: readonly Check[];
  /** It changes the document: nobody who only reads can ask for it. */
  readonly isChange?: boolean;
}

export const offeredMethods: Readonly<Record<string, Offer>> = {
  GetFontList: { args: [] },
  GetMacros: { args: [] },
  SetMacros: { args: [macros], isChange: true },
  GetVBAMacros: { args: [] },
  GetSelectedText: { args: [] },
  PasteText: { args: [text], isChange: true },
  ShowWindow: { args: [text, record] },
  CloseWindow: { args: [text] },
  ResizeWindow: { args: [text, size, maybeSize, maybeSize] },
  ActivateWindow: { args: [] },
  ShowButton: { args: [text] },
  HideButton: { args: [text] },
  AddContextMenuItem: { args: [list] },
  AddToolbarMenuItem: { args: [text, list] },
  AddToolbarButton: { args: [text, list] },
  AddContentControlButtons: { args: [record] },
  MarkText: { args: [record] },
  UnmarkText: { args: [record] },
  SelectMarkedText: { args: [record] },
};

/** Why a plug-in can't have a method; nothing where it can. */
export function refusalOf(name: string, args: readonly unknown[], isReading: boolean): string | undefined {
  // Own keys only: a plain lookup of "constructor" would find what each object inherits and take
  // it for an offer.
  const offer = Object.hasOwn(offeredMethods, name) ? offeredMethods[name] : undefined;
  if (!offer) return `There is no method ${name}`;
  if (isReading && offer.isChange) return `${name} changes the document, which can only be read`;
  // A missing argument is checked as undefined, so PasteText without a text is refused as its
  // argument 1.
  const wrong = offer.args.findIndex((check, index) => !check(args[index]));
  return wrong < 0 ? undefined : `${name} can't take ${JSON.stringify(args[wrong])} as its argument ${wrong + 1}`;
}
