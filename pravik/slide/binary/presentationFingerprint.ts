/*
 * Reduces a presentation to one text that depends on its contents: masters with their layouts,
 * then slides with any written notes, then comments go in this order into the fingerprint's
 * memory. It yields after each master, layout and slide, so that the work can be spread out. The
 * presentation must stay unchanged until the end, or the text mixes two states.
 */
import type { Steps } from '../../common/base/steps.ts';
import { Fingerprint } from '../../common/history/coediting/Fingerprint.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { CBinaryFileWriter } from '../../common/shapes/binary/CBinaryFileWriter.ts';
import type { CPresentation } from '../model/CPresentation.ts';
import { seenParts } from './slideRecords.ts';

/** What slides say and how they look. The numbers and authors that only a file needs are no part of it. */
export function* fingerprintOfSlides(presentation: CPresentation): Steps<string> {
  const { slides, layouts, masters, notes } = seenParts;
  const fingerprint = new Fingerprint(new CBinaryFileWriter());
  const { memory } = fingerprint;
  memory.tableStylesGuides = presentation.tableStyleGuids;
  const add = (write: () => void): void => fingerprint.add(() => ExecuteNoHistory(write, null, []));
  const { slideMasters, Slides } = presentation;
  for (const master of slideMasters) {
    add(() => masters.write(memory, master));
    yield;
    for (const layout of master.sldLayoutLst) {
      add(() => layouts.write(memory, layout));
      yield;
    }
  }
  for (const one of Slides) {
    add(() => {
      slides.write(memory, one);
      // The layout counts by its id, so moving a slide to another layout matters even if nothing
      // else on it changes.
      memory.WriteString2(one.Layout?.Get_Id() ?? '');
      if (one.writtenNotes) notes.write(memory, one.writtenNotes);
    });
    yield;
  }
  add(() => {
    for (const { comment } of presentation.placedComments()) {
      const { Data, x, y } = comment;
      memory.WriteDouble2(x);
      memory.WriteDouble2(y);
      // Each reply counts with its author's name and text, but only the comment itself has a
      // place.
      for (const said of [Data, ...Data.m_aReplies]) memory.WriteString2(`${said.m_sUserName} ${said.GetText()}`);
    }
  });
  return fingerprint.text;
}
