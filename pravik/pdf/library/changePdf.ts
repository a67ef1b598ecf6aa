import { PdfCommandType } from '../../common/base/codes/pdfChanges.ts';
import { CommandType } from '../../common/base/codes/printCommands.ts';
import { newGuid } from '../../common/base/ids/newGuid.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { pointsPerMM } from '../../common/base/units.ts';
import { thingOfName } from '../save/markedThings.ts';
import { pageOrigins } from '../save/pageOrigins.ts';
import {
  type AddedField,
  addToForm,
  completeForm,
  dropSecondForm,
  dropUsageRights,
  fieldsFrom,
  keepLooks,
  nameFields,
} from './adoptFields.ts';
import { appendUpdate } from './appendUpdate.ts';
import { type BlackArea, blackOut, emptyField, removeNotes } from './blackOut.ts';
import { dropDeadHeadings } from './dropDeadHeadings.ts';
import { FileLock } from './FileLock.ts';
import { forgetPhrases } from './forgetPhrases.ts';
import { joinCopies } from './joinCopies.ts';
import { mendLetterTables } from './letterTables.ts';
import { addField, type MadeField, nameNewFields } from './newFields.ts';
import { readEntries, WrittenObjects } from './objectTexts.ts';
import type { ChangedPicture } from './ownPictures.ts';
import { PdfFile } from './PdfFile.ts';
import { packPictures } from './packPictures.ts';
import { boundsOf, overlap } from './pageObjects.ts';
import { canWrite } from './paintedText.ts';
import type { Pdfium, Pointer } from './pdfium.ts';
import { withPlainDescriptions } from './plainDescriptions.ts';
import { findWord, wordOf } from './readBytes.ts';
import { signedPart } from './signedPart.ts';
import type { PdfRect } from './types.ts';
import { withoutUnseen } from './unseenThings.ts';
import { type NewScripts, writeInfo, writeScripts, writeUnticked } from './writeScripts.ts';

/** What goes into a changed file beside the changes. */
export interface ChangedParts {
  /** A PDF file with the drawings of pages. */
  readonly drawings?: Uint8Array | null;
  /** The files that pages came from. */
  readonly sources?: readonly Uint8Array[];
  /** With what the new file opens. */
  readonly password?: string | undefined;
  /** What its owner lets others do. */
  readonly rights?: number | null;
  /** The file as it came, where that is encrypted, with a password to it: what is made of it opens with the same ones. */
  readonly locked?: { readonly file: Uint8Array; readonly password: string } | null;
  /** What was signed of the file stays as it is, with the changes behind it, unless something of it has to go. */
  readonly keepsSigned?: boolean;
}

/** The color behind what a field holds, among those of its look. */
const groundColor = 1;
const usageRights = wordOf('/UR3');
/** All that people with the password may do. */
const allRights = -4;

/** Opens files that pages come from, each once. */
class Sources {
  private readonly files = new Map<Uint8Array, PdfFile>();
  private areNamed = false;

  constructor(private readonly pdfium: Pdfium) {}

  open(bytes: Uint8Array | undefined): PdfFile {
    if (!bytes) throw new Error('a file that pages come from is missing');
    const known = this.files.get(bytes) ?? new PdfFile(this.pdfium, mendLetterTables(bytes));
    this.files.set(bytes, known);
    return known;
  }
  /** Opens one of the others beside the file, whose fields get names that differ from those of the files before them. */
  openNamed(own: Uint8Array, others: readonly Uint8Array[], index: number): PdfFile {
    if (!this.areNamed) {
      const opened = others.map((bytes) => this.open(bytes));
      for (const [at, file] of nameFields(this.open(own), opened).entries()) this.files.set(others[at]!, file);
      this.areNamed = true;
    }
    return this.open(others[index]);
  }
  close(): void {
    for (const file of this.files.values()) file.close();
  }
}

/** The form keeps the fields of a page that goes: what they hold goes with it, unless it is seen elsewhere. */
function emptyFields(file: PdfFile, index: number): void {
  if (!file.hasForm) return;
  const here = file.getNotes(index).fields;
  if (!here.length) return;
  const elsewhere = new Set<string>();
  for (let page = 0; page < file.pageCount; page++)
    if (page !== index) for (const { name } of file.getNotes(page).fields) elsewhere.add(name);
  const gone = new Set(here.filter(({ name }) => !elsewhere.has(name)).map((field) => field.index));
  file.eachNote(index, (note, place) => {
    if (gone.has(place)) emptyField(file, note);
  });
}

/** Fields stand before all else on a page: those with a drawing on them lose their ground, which would hide it. */
function clearGrounds(file: PdfFile, index: number, drawings: PdfFile, drawnPage: Pointer): void {
  const frame = file.hasForm ? file.frame(index) : null;
  if (!frame) return;
  const { pdfium } = file;
  const { api } = pdfium;
  const areas = Array.from({ length: api.FPDFPage_CountObjects(drawnPage) }, (_, at) =>
    boundsOf(drawings, api.FPDFPage_GetObject(drawnPage, at), frame.matrix),
  );
  // Those that a script has formatted keep the look that they have, and those with letters that only the device has.
  const covered = file
    .getNotes(index)
    .fields.filter(({ rect, kind, value, scripts }) => {
      const isWritten = kind === 'text' || kind === 'combo' || kind === 'list' || kind === 'signature';
      const own = frame.ownRect(rect);
      return isWritten && !(value && scripts.format) && canWrite(value) && areas.some((area) => overlap(area, own));
    })
    .map((field) => field.index);
  if (!covered.length) return;
  file.eachNote(index, (note, place) => {
    if (!covered.includes(place)) return;
    const hasGround = pdfium.using((memory) => {
      const color = memory.take(12);
      return api.EPDFAnnot_GetMKColor(note, groundColor, color, color + 4, color + 8);
    });
    if (hasGround && api.EPDFAnnot_ClearMKColor(note, groundColor)) api.EPDFAnnot_GenerateFormFieldAP(note);
  });
  file.closePage(index);
}

/** Lays a page of another file over one of this. */
function addDrawings(file: PdfFile, index: number, drawings: PdfFile, drawn: number): void {
  const { pdfium, document } = file;
  const { api } = pdfium;
  // Of what can't be seen nothing is there, and an empty content would be copied as it is compressed.
  const drawnPage = drawings.page(drawn);
  if (drawnPage && api.FPDFPage_CountObjects(drawnPage) === 0) return;
  for (const link of drawings.getLinks(drawn)) file.addLink(index, link);
  if (drawnPage) clearGrounds(file, index, drawings, drawnPage);
  const page = file.page(index);
  const frame = file.frame(index);
  const content = api.FPDF_NewXObjectFromPage(document, drawings.document, drawn);
  if (!page || !frame || !content) throw new Error('drawings could not be added');
  const object = api.FPDF_NewFormObjectFromXObject(content);
  const [a, b, c, d, e, f] = frame.matrix;
  api.FPDFPageObj_Transform(object, a, b, c, d, e, f);
  api.FPDFPage_InsertObject(page, object);
  if (!api.FPDFPage_GenerateContent(page)) throw new Error('a page cannot be written');
  api.FPDF_CloseXObject(content);
}

/** Reads what is blacked out on a page, and the words that were found in what has gone as a whole. */
function readRedacts(stream: FT_Stream2): { areas: BlackArea[]; words: string[] } {
  stream.GetLong();
  const words: string[] = [];
  const areas = Array.from({ length: stream.GetLong() }, () => {
    const found = thingOfName(stream.GetString())?.words;
    if (found) words.push(found);
    const rects = Array.from({ length: stream.GetLong() }, (): PdfRect => {
      const places = Array.from({ length: 8 }, () => stream.GetDouble());
      const xs = places.filter((_, index) => index % 2 === 0);
      const ys = places.filter((_, index) => index % 2 === 1);
      return [Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys)];
    });
    stream.GetLong();
    const [red = 0, green = 0, blue = 0] = stream.GetBuffer(stream.GetLong() - 4);
    return rects.map((rect): BlackArea => ({ rect, color: [red, green, blue] }));
  });
  return { areas: areas.flat(), words };
}

/** A file as the library writes it. */
function writeAgain(pdfium: Pdfium, bytes: Uint8Array, password?: string): Uint8Array {
  const file = new PdfFile(pdfium, mendLetterTables(bytes), password);
  try {
    return file.write();
  } finally {
    file.close();
  }
}

/** Whether annotations of a page were in a file already that the library wrote before. */
function hadNotes(before: Uint8Array, file: PdfFile, page: number, places: readonly number[]): boolean {
  const { api } = file.pdfium;
  const objects = new WrittenObjects(before);
  const textOf = (number: number): string => objects.whole(`${number} 0 R`);
  const known = textOf(file.numberOfPage(page));
  // Those that stand within their page have no number there: they count as meant.
  let had = known !== '' && objects.whole(readEntries(known).get('Annots')).includes('<<');
  file.eachNote(page, (note, place) => {
    had ||= places.includes(place) && textOf(api.EPDFAnnot_GetObjectNumber(note)) !== '';
  });
  return had;
}

/** Makes the file that people get: the opened one with the changes of the stream that the editor has written. */
export async function changePdf(
  pdfium: Pdfium,
  bytes: Uint8Array,
  changes: Uint8Array,
  {
    drawings = null,
    sources = [],
    password = '',
    rights = null,
    locked = null,
    keepsSigned = false,
  }: ChangedParts = {},
): Promise<Uint8Array<ArrayBuffer>> {
  const { api } = pdfium;
  const file = new PdfFile(pdfium, mendLetterTables(bytes));
  const hadForm = file.hasForm;
  const others = new Sources(pdfium);
  /** What was blacked out; null where nothing was. */
  let phrases: string[] | null = null;
  const blackPages = new Set<number>();
  const pictures: ChangedPicture[] = [];
  const lock = locked && FileLock.open(locked.file, locked.password);
  const signed = keepsSigned && (lock || !locked) ? signedPart(file, locked?.file ?? bytes) : null;
  /** The library's form of what was signed. */
  const before = signed && writeAgain(pdfium, signed, locked?.password);
  /** What is gone from a page would still stand in what was signed. */
  let isTaken = false;
  /** What the library has taken from a page or with it, it keeps until the file is read again. */
  let hasLeftovers = false;
  /** Pages that went, and those of other files, may leave things that no page shows. */
  let hasUnseen = false;
  let isShortened = false;
  const newScripts: (NewScripts & { readonly from: PdfFile })[] = [];
  const newInfo = new Map<string, string>();
  const stream = new FT_Stream2(changes);
  /** The fields of pages that came from other files. */
  const added: AddedField[] = [];
  /** Those of copies of its own pages. */
  const copied: AddedField[] = [];
  const made: MadeField[] = [];
  let isFilled = false;
  let page = 0;
  /** What fields are changed in: the file, or one that pages come from. */
  let target = file;
  /** What the fields of the page said before they were cleared. */
  const cleared = new Map<number, string>();
  const importPage = (from: PdfFile, index: number, at: number): void => {
    const isTaken = pdfium.using((memory) =>
      api.FPDF_ImportPagesByIndex(file.document, from.document, memory.integers([index]), 1, at),
    );
    if (!isTaken) throw new Error('a page could not be added');
  };
  const commands: Readonly<Record<number, (() => void | Promise<void>) | undefined>> = {
    [PdfCommandType.removePage]() {
      const index = stream.GetLong();
      isTaken = hasLeftovers = hasUnseen = isShortened = true;
      emptyFields(file, index);
      file.closePages();
      api.FPDFPage_Delete(file.document, index);
    },
    [PdfCommandType.movePage]() {
      const [from, to] = [stream.GetLong(), stream.GetLong()];
      file.closePages();
      const isMoved = pdfium.using((memory) => api.FPDF_MovePages(file.document, memory.integers([from]), 1, to));
      if (!isMoved) throw new Error('a page could not be moved');
    },
    [PdfCommandType.addPage]() {
      const [at, origin] = [stream.GetLong(), stream.GetByte()];
      file.closePages();
      if (origin === pageOrigins.own) {
        const from = others.open(bytes);
        const index = stream.GetLong();
        importPage(from, index, at);
        copied.push(...fieldsFrom(from, index, file, at));
      } else if (origin === pageOrigins.other) {
        const from = others.openNamed(bytes, sources, stream.GetLong());
        const index = stream.GetLong();
        from.closePages();
        importPage(from, index, at);
        hasUnseen = true;
        added.push(...fieldsFrom(from, index, file, at));
        for (const scripts of newScripts.filter((one) => one.from === from && one.page === index))
          newScripts.push({ ...scripts, page: at, from: file });
      } else {
        const [width, height] = [stream.GetDouble(), stream.GetDouble()];
        api.FPDF_ClosePage(api.FPDFPage_New(file.document, at, width * pointsPerMM, height * pointsPerMM));
      }
    },
    [PdfCommandType.setInfo]() {
      const [key, text] = [stream.GetString(), stream.GetString()];
      file.setInfo(key, text);
      newInfo.set(key, text);
    },
    [PdfCommandType.editPage]() {
      page = stream.GetLong();
      target = file;
      cleared.clear();
    },
    [PdfCommandType.editSource]() {
      target = others.openNamed(bytes, sources, stream.GetLong());
      page = stream.GetLong();
    },
    [PdfCommandType.setField]() {
      const index = stream.GetLong();
      const [value, shown] = [stream.GetString(), stream.GetString()];
      const [alignment, flags] = [stream.GetByte(), stream.GetLong()];
      if (!value && !cleared.has(index))
        for (const field of target.getNotes(page).fields)
          if (!cleared.has(field.index)) cleared.set(field.index, field.value);
      target.setField(page, index, { value, shown, alignment, flags });
      isFilled ||= target === file;
      const scripts = Array.from({ length: stream.GetByte() }, () => [stream.GetString(), stream.GetString()] as const);
      if (scripts.length) newScripts.push({ page, index, scripts, from: target });
    },
    [PdfCommandType.setNote]() {
      const index = stream.GetLong();
      const readList = (): number[] => Array.from({ length: stream.GetLong() }, () => stream.GetDouble());
      const [rect, difference] = [readList(), readList()] as unknown as [PdfRect, PdfRect];
      target.setNote(page, index, { rect, difference, vertices: readList() });
    },
    [PdfCommandType.removeNotes]() {
      const places = Array.from({ length: stream.GetLong() }, () => stream.GetLong());
      if (before && target === file) isTaken ||= hadNotes(before, file, page, places);
      removeNotes(target, page, places);
      target.closePage(page);
      hasLeftovers = true;
    },
    [PdfCommandType.setRemark]: () => target.setRemark(page, stream.GetLong(), stream.GetString()),
    [PdfCommandType.answerRemark]: () => target.answerRemark(page, stream.GetLong(), JSON.parse(stream.GetString())),
    [PdfCommandType.addRemark]: () => target.addRemark(page, JSON.parse(stream.GetString())),
    [PdfCommandType.addField]() {
      made.push(addField(file, page, JSON.parse(stream.GetString())));
    },
    [PdfCommandType.addDrawings]() {
      const index = stream.GetLong();
      addDrawings(file, page, others.open(drawings ?? undefined), index);
    },
    async [CommandType.ctRedact]() {
      const { areas, words } = readRedacts(stream);
      isTaken ||= areas.length > 0 || words.length > 0;
      if (words.length) phrases = [...(phrases ?? []), ...words];
      if (!areas.length) return;
      const black = await blackOut(file, page, areas, cleared);
      phrases = [...(phrases ?? []), ...black.phrases];
      pictures.push(...black.pictures);
      blackPages.add(page);
    },
  };
  try {
    while (stream.GetCurPos() < stream.size) {
      const command = stream.GetByte();
      const run = commands[command];
      if (!run) throw new Error(`the changes hold an unknown command: ${command}`);
      await run();
    }
    file.closePages();
    let changed = file;
    const follow = (make: (before: PdfFile) => PdfFile): void => {
      const before = changed;
      changed = make(before);
      if (before !== file && changed !== before) before.close();
    };
    try {
      if (file.unticked.size) follow((before) => new PdfFile(pdfium, writeUnticked(before)));
      if (copied.length) follow((before) => joinCopies(before, copied));
      if (added.length) follow((before) => addToForm(before, added, phrases !== null));
      if (made.length) follow((before) => nameNewFields(before, made));
      if (!hadForm && file.hasForm) follow(completeForm);
      if (isFilled && file.hasSecondForm) follow(dropSecondForm);
      // What was signed says how its form is to be treated.
      if (isFilled && !before) follow(keepLooks);
      if (newInfo.size) follow((before) => new PdfFile(pdfium, writeInfo(before, newInfo)));
      if (isShortened) follow(dropDeadHeadings);
      const told = phrases;
      if (told) follow((before) => forgetPhrases(before, told, blackPages));
      else if (hasUnseen && (isTaken || !before)) follow(withoutUnseen);
      if (pictures.length) {
        const packed = await packPictures(changed.write(), bytes, pictures);
        if (packed) follow(() => new PdfFile(pdfium, packed));
      }
      const ownScripts = newScripts.filter(({ from }) => from === file);
      if (ownScripts.length) follow((before) => new PdfFile(pdfium, writeScripts(before, ownScripts)));
      if (hasLeftovers && changed === file) follow((before) => new PdfFile(pdfium, before.write()));
      // Where nobody here knows the way in which it was encrypted, the password of an owner who allows little is lost.
      const owner = lock ? '' : rights === null ? password : newGuid();
      const appended = before && !isTaken && !owner ? appendUpdate(signed!, before, changed.write(), lock) : null;
      if (appended) return appended;
      // They stand in the file as they are: what is signed can't be packed.
      if (findWord(usageRights, locked?.file ?? bytes) >= 0) follow(dropUsageRights);
      const whole = changed.write();
      const written = withPlainDescriptions(whole);
      if (!owner && !lock) return written;
      if (written !== whole) follow(() => new PdfFile(pdfium, written));
      if (owner) api.EPDF_SetEncryption(changed.document, password, owner, rights ?? allRights);
      const result = changed.write();
      return lock ? lock.lockFile(result) : result;
    } finally {
      if (changed !== file) changed.close();
    }
  } finally {
    others.close();
    file.close();
  }
}
