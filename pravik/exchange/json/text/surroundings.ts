/*
 * Writes and restores the controls that stand around the members of a text. Both directions work
 * one member at a time and share a map between calls: writeAround numbers a control at its first
 * member and later refers to that number, and readAround turns equal ids back into one shared
 * ControlAround. A member that brings the settings of an id therefore has to be read before those
 * that only name it.
 */
import { BlocksControl } from '../../../word/controls/BlocksControl.ts';
import { CellControl } from '../../../word/controls/CellControl.ts';
import { ControlAround, type Surrounded } from '../../../word/controls/ControlAround.ts';
import { CSdtPr } from '../../../word/controls/CSdtPr.ts';
import type { CDocumentContentElementBase } from '../../../word/document/CDocumentContentElementBase.ts';
import { CTableRow } from '../../../word/table/CTableRow.ts';
import { CTableCell } from '../../../word/table/cell/CTableCell.ts';
import { type JsonObject, listOf, objectOf } from '../base/node.ts';
import type { ReaderFromJSON } from '../ReaderFromJSON.ts';
import type { WriterToJSON } from '../WriterToJSON.ts';
import { controlProperties } from './controlProperties.ts';

// Controls that have no text of their own: they stand around cells, rows, or blocks among which a section ends. Each of
// these names them, the outermost first; the settings stand at the first.

export type KnownControls = Map<ControlAround, number>;
export type MadeControls = Map<unknown, ControlAround>;

export function writeAround({ controls }: Surrounded, known: KnownControls, writer: WriterToJSON): JsonObject {
  const own = controls.flatMap((around) => {
    const { control } = around;
    if (!control || control.isRemoved) return [];
    const number = known.get(around);
    if (number !== undefined) return { id: number };
    known.set(around, known.size);
    // The map has already grown by one, so the first control gets 0 and the next gets 1. A second
    // member inside the first control then writes just { id: 0 }.
    return { id: known.size - 1, sdtPr: controlProperties.write(control.Pr, writer) };
  });
  return own.length ? { controls: own } : {};
}

function answerFor(member: Surrounded, around: ControlAround, settings: CSdtPr): void {
  // A row is represented by its first cell, so a control around rows also becomes a CellControl.
  const cell = member instanceof CTableRow ? member.Content[0] : member;
  around.changed = settings;
  around.control =
    cell instanceof CTableCell
      ? new CellControl(cell, around, settings)
      : new BlocksControl(member as CDocumentContentElementBase, around, settings);
}

export function readAround(json: unknown, member: Surrounded, made: MadeControls, reader: ReaderFromJSON): void {
  const controls = listOf(objectOf(json)['controls']).flatMap((one) => {
    const { id, sdtPr } = objectOf(one);
    const known = made.get(id);
    // An id that comes without settings before any member has introduced it is dropped.
    if (known || sdtPr === undefined) return known ?? [];
    const around = new ControlAround([]);
    made.set(id, around);
    answerFor(member, around, reader.ControlPrFromJSON(sdtPr, new CSdtPr()));
    return around;
  });
  // A member for which nothing was found keeps the controls it had.
  if (controls.length) member.controls = controls;
}
