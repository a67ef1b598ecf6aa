/*
 * Maps an embedded object to and from one record among those of its picture. The exported field
 * hands on the object that is being filled, and `info` reads attributes and child records straight
 * into it. No object is created here, which is why the factory of `info` throws. The type and the
 * bytes are separate child records, but both depend on whether there are bytes.
 */
import {
  OleInfoAttribute as A,
  OleInfoChild,
  OleObjectChild,
  twipsPerPixel,
} from '../../base/codes/binary/presentationBinary.ts';
import type { COleObject } from '../objects/COleObject.ts';
import { type AttributeField, byte, type ChildField, DrawingRecord, recordEnd, text } from './DrawingRecord.ts';
import { readMath, writeMath } from './textRecords.ts';

// What an embedded object is besides the picture that shows it.

const pixels = (index: number, name: 'm_nPixWidth' | 'm_nPixHeight'): AttributeField<COleObject> => ({
  index,
  read(stream, into) {
    // The quotient is not rounded, so a size in twips that is no whole number of pixels keeps its
    // fraction.
    into[name] = stream.GetLong() / twipsPerPixel;
  },
  write(writer, { [name]: size }) {
    // A size of null writes no attribute; others are rounded because the file holds integers.
    if (size !== null) writer._WriteInt1(index, Math.round(size * twipsPerPixel));
  },
});

const reserved: AttributeField<COleObject> = {
  index: A.Reserved,
  // The object has no field for this byte, yet it must be passed over, or the next attribute would
  // be read from the wrong place.
  read: (stream) => stream.Skip2(1),
  write: (writer) => writer._WriteUChar1(A.Reserved, 0),
};

const type: ChildField<COleObject> = {
  types: [OleInfoChild.Type],
  read({ stream }, into) {
    const end = recordEnd(stream);
    into.setOleType(stream.GetUChar());
    stream.Seek2(end);
  },
  // An object without bytes hands over null here even if its type is set, as `data` does for the
  // bytes.
  write: (writer, { m_nOleType, m_aBinaryData }) =>
    writer.WriteRecord2(OleInfoChild.Type, m_aBinaryData.length ? m_nOleType : null, (value) =>
      writer.WriteUChar(value),
    ),
};

const data: ChildField<COleObject> = {
  types: [OleInfoChild.Bytes],
  read({ stream }, into) {
    const end = recordEnd(stream);
    into.setBinaryData(stream.data.slice(stream.cur, end));
    // Slicing does not move the stream; this seek takes it behind the bytes.
    stream.Seek2(end);
  },
  write: (writer, { m_aBinaryData }) =>
    writer.WriteRecord2(OleInfoChild.Bytes, m_aBinaryData.length ? m_aBinaryData : null, (value) =>
      writer.WriteBuffer(value),
    ),
};

/** It is read from the object's own bytes each time that the file is opened. */
const equation: ChildField<COleObject> = {
  types: [OleInfoChild.Equation],
  read: (reader, into) => into.setMathObject(readMath(reader)),
  write: (writer, { m_oMathObject }) =>
    writer.WriteRecord2(OleInfoChild.Equation, m_oMathObject, (value) => writeMath(writer, value)),
};

/** The record fills the object of the picture around it. */
const info = new DrawingRecord<COleObject>(
  () => {
    throw new Error('the record is that of an object');
  },
  [
    text(A.ApplicationId, 'm_sApplicationId'),
    text(A.Data, 'm_sData'),
    pixels(A.PixWidth, 'm_nPixWidth'),
    pixels(A.PixHeight, 'm_nPixHeight'),
    byte(A.DrawAspect, 'm_nDrawAspect'),
    reserved,
    text(A.ObjectFile, 'm_sObjectFile'),
  ],
  [type, data, equation],
  OleObjectChild.Info,
);

export const oleInfo: ChildField<COleObject> = {
  types: [OleObjectChild.Info],
  read: (reader, into) => void info.readInto(reader, into),
  write: (writer, from) => writer.WriteRecord1(OleObjectChild.Info, from, (value) => info.write(writer, value)),
};
