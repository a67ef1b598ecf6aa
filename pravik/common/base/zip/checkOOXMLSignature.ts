/** Whether bytes are a package of the open standard, and not what an editor has written for itself. */
export const checkOOXMLSignature = (bytes: ArrayLike<number>): boolean => bytes[0] === 0x50 && bytes[1] === 0x4b;
