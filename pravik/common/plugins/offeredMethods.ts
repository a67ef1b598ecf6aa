// What plug-ins may ask of an editor. Nothing else that it can do is theirs.

type Check = (value: unknown) => boolean;
const text: Check = (value) => typeof value === 'string';
const list: Check = (value) => Array.isArray(value) && value.every(record);
const record: Check = (value) => typeof value === 'object' && value !== null && !Array.isArray(value);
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
  SetMacros: { args: [text], isChange: true },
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

export function isOffered(name: string, args: readonly unknown[], isReading: boolean): boolean {
  const offer = Object.hasOwn(offeredMethods, name) ? offeredMethods[name] : undefined;
  return (
    offer !== undefined && !(isReading && offer.isChange) && offer.args.every((check, index) => check(args[index]))
  );
}
