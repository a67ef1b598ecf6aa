import { c_oKweXAlign, c_oKweYAlign } from '../../common/base/codes/textFormatting.ts';

// How much of the free room lies before what is aligned on a page. In an open book, the inside of a left-hand page is at its end.

const shareOf = (isCentered: boolean, isAtEnd: boolean): number => (isCentered ? 0.5 : isAtEnd ? 1 : 0);

export function shareAcross(align: number | undefined, isLeftHand: boolean): number {
  const { Center, Right, Inside, Outside } = c_oKweXAlign;
  return shareOf(align === Center, align === Right || align === (isLeftHand ? Inside : Outside));
}

export function shareDown(align: number | undefined, isLeftHand: boolean): number {
  const { Center, Bottom, Inside, Outside } = c_oKweYAlign;
  return shareOf(align === Center, align === Bottom || align === (isLeftHand ? Inside : Outside));
}
