// The engine's namespaces, empty here. Each folder fills its own when an editor starts, and declares its type by
// extending the interface: code below can then name a class above it without loading it. Pages, plug-ins and scripts
// find the same objects on the window.

export interface KweCommon {}
export interface KweFormat {}
export interface KweWord {}
export interface KweCommonWord {}
export interface KweCommonSlide {}
export interface KweCommonExcel {}
export interface KweFonts {}
export interface KweDFH {}
export interface KweCH {}
export interface KweMath {}
export interface KwePDF {}
export interface KweBuilder {}
export interface KweJsonConverter {}
export interface Kwe {}

export const KweCommon = {} as KweCommon;
export const KweFormat = {} as KweFormat;
export const KweWord = {} as KweWord;
export const KweCommonWord = {} as KweCommonWord;
export const KweCommonSlide = {} as KweCommonSlide;
export const KweCommonExcel = {} as KweCommonExcel;
export const KweFonts = {} as KweFonts;
export const KweDFH = {} as KweDFH;
export const KweCH = {} as KweCH;
export const KweMath = {} as KweMath;
export const KwePDF = {} as KwePDF;
export const KweBuilder = {} as KweBuilder;
export const KweJsonConverter = {} as KweJsonConverter;
export const Kwe = {} as Kwe;

/**
 * Fills a namespace with what modules export. Nothing is asked for its value yet: a build has a function for each of
 * thousands, which the browser would compile while somebody waits for a document.
 */
export function fillNamespace(namespace: object, ...modules: readonly object[]): void {
  for (const module of modules)
    for (const [name, exported] of Object.entries(Object.getOwnPropertyDescriptors(module))) {
      exported.configurable = true;
      // Plug-ins can put something of their own there.
      if (exported.get)
        exported.set = (value) =>
          Object.defineProperty(namespace, name, { value, writable: true, enumerable: true, configurable: true });
      Object.defineProperty(namespace, name, exported);
    }
}

/** Puts the namespaces where pages, plug-ins and scripts look for them. */
export function publishNamespaces(target: object): void {
  Object.assign(target, {
    KweCommon,
    KweFormat,
    KweWord,
    KweCommonWord,
    KweCommonSlide,
    KweCommonExcel,
    KweFonts,
    KweDFH,
    KweCH,
    KweMath,
    KwePDF,
    KweBuilder,
    KweJsonConverter,
    Kwe,
  });
}
