/*
 * Gives the placeholder text of a mail merge field. Fields with an instruction class of their own
 * are told by that class, and the others by the patterns that their code line matches.
 */
import type { CComplexField } from './CComplexField.ts';
import {
  CFieldInstructionADDRESSBLOCK,
  CFieldInstructionGREETINGLINE,
  CFieldInstructionMERGEFIELD,
} from './instructions/plainInstructions.ts';
import { countsRecipients, isNextRecipient, isNextRecipientIf, skipsRecipient } from './mergeCodes.ts';

/** What stands for something of the recipients until there are letters; null for all other fields. */
export function signOfRecipient(field: CComplexField): string | null {
  const instruction = field.GetInstruction();
  // A merge field without a name still gets its marks, as «».
  if (instruction instanceof CFieldInstructionMERGEFIELD) return `«${instruction.Arguments[0] ?? ''}»`;
  if (instruction instanceof CFieldInstructionADDRESSBLOCK) return '«AddressBlock»';
  if (instruction instanceof CFieldInstructionGREETINGLINE) return '«GreetingLine»';
  const line = field.GetInstructionLine();
  if (countsRecipients(line)) return '«Record Number»';
  if (isNextRecipientIf(line)) return '«Next Record If…»';
  if (skipsRecipient(line)) return '«Skip Record If…»';
  // NEXT has to stand alone in the line; with anything behind it the result is null.
  return isNextRecipient(line) ? '«Next Record»' : null;
}
