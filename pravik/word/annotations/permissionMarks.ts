/*
 * Models the two marks that enclose an editable stretch of a closed document. A shared base class
 * holds the fields, copies a mark and writes it to binary or reads it back; the subclasses add
 * their type codes and what they do while text is drawn or laid out. There a start mark enters its
 * range id into the state that is passed along, and the end mark with the same id takes it out
 * again. Who may edit is asked of the start mark alone.
 */
import { EditorGroup } from '../../common/base/codes/binary/documentBinary.ts';
import {
  historyitem_type_ParagraphPermEnd,
  historyitem_type_ParagraphPermStart,
} from '../../common/base/codes/objectTypes.ts';
import { para_PermEnd, para_PermStart } from '../../common/base/codes/paraItems.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { byte, long, text } from '../../common/base/records/kinds.ts';
import { readFields, recordCode, writeFields } from '../../common/base/records/record.ts';
import type { EditorApi } from '../../common/base/services.ts';
import type { ParagraphHighlightDrawState } from '../paragraph/drawing/ParagraphHighlightDrawState.ts';
import { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import type { CParagraphRecalculateStateInfo } from '../paragraph/layout/CParagraphRecalculateStateInfo.ts';

type Maybe<T> = T | null | undefined;

/** What a mark says, as plain values. */
export interface PermissionFields {
  /**
   * Becomes the rangeId of the mark, which pairs the two ends. The Id of the mark as an object is
   * another thing.
   */
  id?: Maybe<string>;
  colFirst?: Maybe<number>;
  colLast?: Maybe<number>;
  displacedByCustomXml?: Maybe<number>;
  ed?: Maybe<string>;
  edGrp?: Maybe<number>;
}

/**
 * The keys must be the names of the properties of the mark, since the mark itself is handed to
 * writeFields and readFields. The range id is not among them: it is written on its own, before
 * these.
 */
const optional = recordCode({ colFirst: long, colLast: long, displacedByCustomXml: byte, ed: text, edGrp: byte });

/**
 * Lets make and Copy build either kind of mark. The order of the arguments must stay that of the
 * constructor below.
 */
type MarkClass<T> = new (
  rangeId?: Maybe<string>,
  colFirst?: Maybe<number>,
  colLast?: Maybe<number>,
  displacedByCustomXml?: Maybe<number>,
  ed?: Maybe<string>,
  edGrp?: Maybe<number>,
) => T;

/** An end of a stretch that some people may edit in a document which is closed to them. Both ends have the same id. */
export abstract class ParagraphPermBase extends CParagraphContentBase {
  protected abstract readonly objectType: number;
  rangeId: string | undefined;
  colFirst: number | undefined;
  colLast: number | undefined;
  displacedByCustomXml: number | undefined;
  /** The one person, or the group, that may edit. */
  ed: string | undefined;
  edGrp: number | undefined;

  constructor(
    rangeId?: Maybe<string>,
    colFirst?: Maybe<number>,
    colLast?: Maybe<number>,
    displacedByCustomXml?: Maybe<number>,
    ed?: Maybe<string>,
    edGrp?: Maybe<number>,
  ) {
    super();
    // Null and undefined both end up as undefined, while 0 stays: a colFirst of 0 is a column. The
    // test for a group in isFor relies on this, as a null there would pass for a group.
    this.rangeId = rangeId ?? undefined;
    this.colFirst = colFirst ?? undefined;
    this.colLast = colLast ?? undefined;
    this.displacedByCustomXml = displacedByCustomXml ?? undefined;
    this.ed = ed ?? undefined;
    this.edGrp = edGrp ?? undefined;
    // Comes after the fields, so that they are filled by the time the mark is registered.
    this.register();
  }

  protected static make<T>(Class: MarkClass<T>, fields: PermissionFields): T {
    const { id, colFirst, colLast, displacedByCustomXml, ed, edGrp } = fields;
    return new Class(id, colFirst, colLast, displacedByCustomXml, ed, edGrp);
  }

  getRangeId(): string | undefined {
    return this.rangeId;
  }
  getColFirst(): number | undefined {
    return this.colFirst;
  }
  getColLast(): number | undefined {
    return this.colLast;
  }
  getDisplacedByCustomXml(): number | undefined {
    return this.displacedByCustomXml;
  }
  getEd(): string | undefined {
    return this.ed;
  }
  getEdGrp(): number | undefined {
    return this.edGrp;
  }

  /**
   * The copy is of the same class and keeps the range id, so it still pairs with the other end;
   * keepTornMarks needs that when it puts a lost end back. It goes through the constructor and so
   * is registered as an object of its own.
   */
  override Copy(): this {
    const { rangeId: id, colFirst, colLast, displacedByCustomXml, ed, edGrp } = this;
    const Class = this.constructor as MarkClass<this>;
    return ParagraphPermBase.make(Class, { id, colFirst, colLast, displacedByCustomXml, ed, edGrp });
  }

  /**
   * The order is fixed: type code, object id, range id, optional fields. Read_FromBinary2 starts
   * at the object id, so the type code must have been read before it is called.
   */
  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(this.objectType);
    writer.WriteString2(this.Id);
    writer.WriteString2(this.rangeId ?? '');
    writeFields(optional, writer, this);
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    // The mark takes over the id of the one that was written, in place of what its construction
    // left there.
    Object.assign(this, { Id: reader.GetString2() });
    this.rangeId = reader.GetString2();
    readFields(optional, reader, this);
  }
}

export class ParagraphPermStart extends ParagraphPermBase {
  readonly Type = para_PermStart;
  /**
   * A getter can be read while the base constructor still runs; a field such as Type is set only
   * after that.
   */
  protected get objectType(): number {
    return historyitem_type_ParagraphPermStart;
  }

  static fromObject(fields: PermissionFields): ParagraphPermStart {
    return ParagraphPermBase.make(ParagraphPermStart, fields);
  }

  /** The range is open to everybody, or to one person, whom the file names by id, name or address. */
  isFor(user: EditorApi['DocInfo'] | null): boolean {
    // A group decides alone: where one is set, ed is not looked at, even if it names the user.
    if (this.edGrp !== undefined) return this.edGrp === EditorGroup.everyone;
    // Case and outer spaces do not count: " EDITOR " in the file fits a user "editor". Without a
    // user both entries are undefined, which equals no text, so the answer is false.
    const names = [user?.get_UserId?.(), user?.get_UserName()].map((name) => name?.trim().toLowerCase());
    return Boolean(this.ed) && names.includes(this.ed!.trim().toLowerCase());
  }

  /**
   * The range stays in the state until the end mark with the same id removes it. The limit is the
   * edge to be drawn here, with true for a start and false for an end.
   */
  override Draw_HighLights(state: ParagraphHighlightDrawState): void {
    state.addPermRange(this.rangeId ?? '');
    state.addLimit('permission', this.rangeId ?? '', true);
  }
  /**
   * Layout follows the open ranges as drawing does, but needs no limits.
   */
  override Recalculate_PageEndInfo(state: CParagraphRecalculateStateInfo): void {
    state.addPermRange(this.rangeId ?? '');
  }
  override RecalculateEndInfo(state: CParagraphRecalculateStateInfo): void {
    state.addPermRange(this.rangeId ?? '');
  }
}

export class ParagraphPermEnd extends ParagraphPermBase {
  readonly Type = para_PermEnd;
  protected get objectType(): number {
    return historyitem_type_ParagraphPermEnd;
  }

  static fromObject(fields: PermissionFields): ParagraphPermEnd {
    return ParagraphPermBase.make(ParagraphPermEnd, fields);
  }

  override Draw_HighLights(state: ParagraphHighlightDrawState): void {
    state.removePermRange(this.rangeId ?? '');
    state.addLimit('permission', this.rangeId ?? '', false);
  }
  override Recalculate_PageEndInfo(state: CParagraphRecalculateStateInfo): void {
    state.removePermRange(this.rangeId ?? '');
  }
  override RecalculateEndInfo(state: CParagraphRecalculateStateInfo): void {
    state.removePermRange(this.rangeId ?? '');
  }
}
// Runs when the module is loaded. The marks are made without arguments, to be filled by
// Read_FromBinary2, so the constructor must go on working without any.
registerObjectClass(historyitem_type_ParagraphPermStart, () => new ParagraphPermStart());
registerObjectClass(historyitem_type_ParagraphPermEnd, () => new ParagraphPermEnd());
