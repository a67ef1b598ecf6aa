/*
 * Declares how the settings of a text box are laid out in a record; the same table serves reading
 * and writing. Numbers are the attribute and child types in the file, so changing one breaks
 * existing files.
 */
import { text_fit_Auto, text_fit_No, text_fit_NormAuto } from '../../base/codes/binary/presentationBinary.ts';
import { CBodyPr } from '../../format/text/CBodyPr.ts';
import { CTextFit } from '../../format/text/CTextFit.ts';
import { byte, child, DrawingRecord, emu, flag, int32, oneOf } from './DrawingRecord.ts';
import { textWarp } from './geometryRecords.ts';

/**
 * The type is no attribute of its own: the number of the child record tells it, and the factory
 * sets it on reading.
 */
const fitOf = (type: number): DrawingRecord<CTextFit> =>
  new DrawingRecord<CTextFit>(() => new CTextFit(type), [int32(0, 'fontScale'), int32(1, 'lnSpcReduction')]);
/**
 * A fit without a type is written as `text_fit_No`.
 */
const textFit = oneOf<CTextFit>(
  Object.fromEntries([text_fit_No, text_fit_Auto, text_fit_NormAuto].map((type) => [type, fitOf(type)])),
  ({ type }) => type ?? text_fit_No,
);

/** How a text stands in its shape. */
export const bodyPr = new DrawingRecord<CBodyPr>(
  () => new CBodyPr(),
  [
    int32(0, 'flatTx'),
    byte(1, 'anchor'),
    flag(2, 'anchorCtr'),
    emu(3, 'bIns'),
    flag(4, 'compatLnSpc'),
    flag(5, 'forceAA'),
    flag(6, 'fromWordArt'),
    byte(7, 'horzOverflow'),
    emu(8, 'lIns'),
    int32(9, 'numCol'),
    emu(10, 'rIns'),
    int32(11, 'rot'),
    flag(12, 'rtlCol'),
    emu(13, 'spcCol'),
    flag(14, 'spcFirstLastPara'),
    emu(15, 'tIns'),
    flag(16, 'upright'),
    byte(17, 'vert'),
    byte(18, 'vertOverflow'),
    byte(19, 'wrap'),
    flag(20, 'fontLines'),
  ],
  [child(0, 'prstTxWarp', textWarp), child(1, 'textFit', textFit)],
);
