// What is known of an opened PDF file. Places count in points from the upper left corner of the page as it is seen.

/** What is painted of a page, in dots: its corner, and how much from there on. */
export interface PdfPart {
  readonly x: number;
  readonly y: number;
  readonly columns: number;
  readonly rows: number;
}

export interface PdfPage {
  readonly width: number;
  readonly height: number;
}

/** Left, top, right, bottom. */
export type PdfRect = readonly [number, number, number, number];

export type FieldKind = 'text' | 'check' | 'radio' | 'combo' | 'list' | 'button' | 'signature';

/** The scripts of a field, by what they answer to. */
export interface FieldScripts {
  readonly keystroke?: string;
  readonly format?: string;
  readonly validate?: string;
  readonly calculate?: string;
}

export interface PdfField {
  readonly page: number;
  /** Its place among the annotations of the page. */
  readonly index: number;
  readonly name: string;
  /** What people are told of it; the name where the file says nothing. */
  readonly label: string;
  readonly kind: FieldKind;
  readonly value: string;
  readonly flags: number;
  readonly rect: PdfRect;
  readonly options: readonly string[];
  /** What a ticked box stands for. */
  readonly exportValue: string;
  readonly fontSize: number;
  /** 0 left, 1 middle, 2 right. */
  readonly alignment: number;
  /** The most characters; 0 for any number. */
  readonly maxLength: number;
  /** Nobody sees it on the screen. */
  readonly isHidden: boolean;
  readonly scripts: FieldScripts;
}

export type NewFieldKind = 'text' | 'date' | 'check' | 'radio' | 'combo' | 'list' | 'signature';

/** A field that people have drawn onto a page. */
export interface NewField {
  readonly kind: NewFieldKind;
  /** What it asks for. Radio buttons of one name exclude each other. */
  readonly name: string;
  /** What a radio button stands for. */
  readonly answer: string;
  readonly options: readonly string[];
  readonly isRequired: boolean;
  readonly hasLines: boolean;
}

type Color = readonly [red: number, green: number, blue: number];

/** The same as it goes into the file. */
export interface PlacedField extends NewField {
  readonly rect: PdfRect;
  /** What is behind and around it; null for nothing. */
  readonly ground: Color | null;
  readonly line: Color | null;
  /** How dates are written. */
  readonly dateFormat: string;
}

/** What a button does. Scripts and addresses that take data are never asked: the button is told to do something else. */
export type ButtonAction =
  | { readonly does: 'lead'; readonly target: string | number }
  | { readonly does: 'turn'; readonly to: 'next' | 'previous' | 'first' | 'last' }
  /** Fields by their names, with what they hold at first. */
  | { readonly does: 'reset'; readonly values: readonly (readonly [name: string, value: string])[] }
  | { readonly does: 'print' }
  | { readonly does: 'other' };

/** What people and scripts change of a field. */
export interface FieldState {
  readonly value: string;
  /** The value with its format. */
  readonly shown: string;
  readonly alignment: number;
  readonly flags: number;
}

/** The same of a figure. */
export interface NoteState {
  readonly rect: PdfRect;
  readonly difference: PdfRect;
  readonly vertices: readonly number[];
}

export type FigureKind = 'circle' | 'square' | 'polygon' | 'polyline' | 'line' | 'ink' | 'freeText';

/** A figure that is a note, or a text with the line that leads from it. */
export interface PdfShapeNote {
  readonly page: number;
  readonly index: number;
  readonly kind: FigureKind;
  readonly rect: PdfRect;
  /** How far the figure lies inside the rectangle, by sides. */
  readonly difference: PdfRect;
  readonly borderWidth: number;
  /** x and y of each point. */
  readonly vertices: readonly number[];
  /** How many of these numbers belong to each line of it. */
  readonly strokes: readonly number[];
}

export interface PdfLink {
  readonly rect: PdfRect;
  /** An address, or a page from 0 on. */
  readonly target: string | number;
  /** What is told of it. */
  readonly tip: string;
}

/** What a page says beside its text, and where. */
export interface PdfSaid {
  readonly text: string;
  readonly rect: PdfRect;
  /** Its place among the annotations of the page. */
  readonly place: number;
  /** It is seen there. Links lie over what is. */
  readonly isDrawn: boolean;
}

export interface PdfPageNotes {
  readonly said: readonly PdfSaid[];
  /** What these say can't be searched. */
  readonly hasPictures: boolean;
}

/** What somebody has written about a place of a page. */
export interface PdfRemark {
  /** What it is about, a part for each line of words. */
  readonly rects: readonly PdfRect[];
  /** Its place among the annotations of the page; −1 where it isn't in the file yet. */
  readonly place: number;
  /** The place of the one that it answers, or −1. */
  readonly answered: number;
  readonly author: string;
  readonly text: string;
  /** The same with its author. */
  readonly said: string;
}

export const tellRemark = (author: string, text: string): string => (author && text ? `${author}: ${text}` : text);

/** What somebody says to a remark. */
export interface PdfAnswer {
  readonly text: string;
  readonly author: string;
  readonly time: string;
}

/** A new remark: about the words in these places. */
export interface PdfNewRemark extends PdfAnswer {
  readonly rects: readonly PdfRect[];
}

export const infoKeys = ['Title', 'Author', 'Subject', 'Keywords'] as const;
export type InfoKey = (typeof infoKeys)[number];

export interface OpenedPdf {
  readonly pages: readonly PdfPage[];
  /** There is something to fill in. */
  readonly hasForm: boolean;
  /** What the file says about itself. */
  readonly info: Readonly<Record<InfoKey, string>>;
}

export interface UnlockedPdf {
  readonly bytes: Uint8Array<ArrayBuffer>;
  /** What its owner lets others do, as files say it; null for all. */
  readonly rights: number | null;
}

/** A digital signature, as the file has it. */
export interface PdfSignature {
  /** The parts of the file that were signed, each with its start and length. */
  readonly range: readonly number[];
  /** The signature itself, with the certificates. */
  readonly content: Uint8Array<ArrayBuffer>;
  /** The form that it has. */
  readonly kind: string;
  readonly time: string;
  /** What its signer lets others do: 1 nothing, 2 fill in, 3 write remarks, too; 0 where he says nothing. */
  readonly allowed: number;
}

/** Why a file is not open: it asks for a password, is damaged, or needs more memory than there is. */
export type PdfTrouble = 'password' | 'damaged' | 'large';
