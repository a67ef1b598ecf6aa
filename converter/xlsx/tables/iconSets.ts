import { EIconSetType } from '#pravik/common/base/codes/binary/spreadsheetRules.ts';
import { choice } from '../../xml/scalars.ts';

/** The icons by which rules mark cells, and by which filters and sorting find them again. */
export const iconSets = choice({
  '3Arrows': EIconSetType.Arrows3,
  '3ArrowsGray': EIconSetType.Arrows3Gray,
  '3Flags': EIconSetType.Flags3,
  '3TrafficLights1': EIconSetType.Traffic3Lights1,
  '3TrafficLights2': EIconSetType.Traffic3Lights2,
  '3Signs': EIconSetType.Signs3,
  '3Symbols': EIconSetType.Symbols3,
  '3Symbols2': EIconSetType.Symbols3_2,
  '4Arrows': EIconSetType.Arrows4,
  '4ArrowsGray': EIconSetType.Arrows4Gray,
  '4TrafficLights': EIconSetType.Traffic4Lights,
  '5Arrows': EIconSetType.Arrows5,
  '5ArrowsGray': EIconSetType.Arrows5Gray,
  '5Rating': EIconSetType.Rating5,
  '5Quarters': EIconSetType.Quarters5,
  '4RedToBlack': EIconSetType.RedToBlack4,
  '4Rating': EIconSetType.Rating4,
  '3Stars': EIconSetType.Stars3,
  '3Triangles': EIconSetType.Triangles3,
  '5Boxes': EIconSetType.Boxes5,
  NoIcons: EIconSetType.NoIcons,
});
