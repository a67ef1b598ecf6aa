import * as types from '../../../common/base/codes/fieldTypes.ts';
import { codeWord, FieldInstructionBase } from './FieldInstructionBase.ts';

/** An instruction that is a word with its arguments, and switches that are carried along. */
abstract class PlainInstruction extends FieldInstructionBase {
  protected abstract readonly keyword: string;
  Arguments: string[] = [];

  ToString(): string {
    const words = [this.keyword, ...this.Arguments.map(codeWord)];
    return ` ${words.join(' ')}${this.writeFurtherSwitches()}${this.writeGeneralSwitches()} `;
  }
}

export class CFieldInstructionPAGE extends PlainInstruction {
  readonly Type = types.fieldtype_PAGE;
  protected readonly keyword = 'PAGE';
}
export class CFieldInstructionNUMPAGES extends PlainInstruction {
  readonly Type = types.fieldtype_NUMPAGES;
  protected readonly keyword = 'NUMPAGES';
}
export class CFieldInstructionSECTIONPAGES extends PlainInstruction {
  readonly Type = types.fieldtype_SECTIONPAGES;
  protected readonly keyword = 'SECTIONPAGES';
}
/** The number of a section among those of the document. */
export class CFieldInstructionSECTION extends PlainInstruction {
  readonly Type = types.fieldtype_SECTION;
  protected readonly keyword = 'SECTION';
}
export class CFieldInstructionASK extends PlainInstruction {
  readonly Type = types.fieldtype_ASK;
  protected readonly keyword = 'ASK';
}
export class CFieldInstructionADDIN extends PlainInstruction {
  readonly Type = types.fieldtype_ADDIN;
  protected readonly keyword = 'ADDIN';
}
export class CFieldInstructionMERGEFIELD extends PlainInstruction {
  readonly Type = types.fieldtype_MERGEFIELD;
  protected readonly keyword = 'MERGEFIELD';
}
/** The whole address of a recipient. */
export class CFieldInstructionADDRESSBLOCK extends PlainInstruction {
  readonly Type = types.fieldtype_ADDRESSBLOCK;
  protected readonly keyword = 'ADDRESSBLOCK';
}
/** The line that a letter to a recipient begins with. */
export class CFieldInstructionGREETINGLINE extends PlainInstruction {
  readonly Type = types.fieldtype_GREETINGLINE;
  protected readonly keyword = 'GREETINGLINE';
}
export class CFieldInstructionFORMTEXT extends PlainInstruction {
  readonly Type = types.fieldtype_FORMTEXT;
  protected readonly keyword = 'FORMTEXT';
}
export class CFieldInstructionFORMCHECKBOX extends PlainInstruction {
  readonly Type = types.fieldtype_FORMCHECKBOX;
  protected readonly keyword = 'FORMCHECKBOX';
}

/** The date or the time of the day, in a format of its own. */
abstract class MomentInstruction extends PlainInstruction {
  GetFormat(): string | null {
    return this.wordsOf('@')?.[0] ?? null;
  }
  SetFormat(format: string): void {
    this.Switches = [...this.Switches.filter(([name]) => name !== '@'), ['@', format]];
  }
}
export class CFieldInstructionTIME extends MomentInstruction {
  readonly Type = types.fieldtype_TIME;
  protected readonly keyword = 'TIME';
}
export class CFieldInstructionDATE extends MomentInstruction {
  readonly Type = types.fieldtype_DATE;
  protected readonly keyword = 'DATE';
}

/** What the document says about itself: its title, say. Some properties have a code of their own. */
export class CFieldInstructionDOCPROPERTY extends MomentInstruction {
  readonly Type = types.fieldtype_DOCPROPERTY;
  constructor(protected readonly keyword = 'DOCPROPERTY') {
    super();
  }

  /** A code of its own that goes on with a text gives the property that. */
  get property(): string {
    const [name = ''] = this.Arguments;
    return this.keyword === 'DOCPROPERTY' ? name : name ? '' : this.keyword;
  }
}

export type { MomentInstruction, PlainInstruction };
