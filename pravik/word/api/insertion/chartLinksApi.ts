/*
 * Lists the outside workbooks that charts link to, and unlinks charts, gives them another source
 * or refreshes them. A link handed out comes back as an argument, and its charts are found again
 * through it. Another source takes two calls: `kwe_changeExternalReference` answers a new link,
 * and `updateCharts` with that link writes its path into the charts.
 */
import { historydescription_CommonDrawings_ChangeChart } from '../../../common/base/codes/historyDescriptions.ts';
import type { kwe_CExternalReference, SourceOfHost } from '../../../common/base/ExternalReferenceBase.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { unlinkChart } from '../../../common/charts/commands/chartData.ts';
import { ChartLink, chartsIn, linksOfCharts } from '../../../common/charts/commands/chartLinks.ts';
import type { CChartSpace } from '../../../common/charts/model/CChartSpace.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';

/**
 * A link that no `ChartLink` stands behind has no charts here: removing it unlinks nothing, and
 * changing its source gives null.
 */
const chartsOf = (link: kwe_CExternalReference): readonly CChartSpace[] =>
  link.externalReference instanceof ChartLink ? link.externalReference.charts : [];

/** The workbooks elsewhere whose data charts show. */
export const chartLinksApi = methodsOf<kwe_docs_api>()({
  getAllCharts(): CChartSpace[] {
    const drawings = this.logicDocument?.getAllTexts().flatMap((text) => text.GetAllDrawingObjects([])) ?? [];
    // The set keeps a drawing that several texts report from counting twice; drawings without a
    // graphic object drop out.
    return chartsIn([...new Set(drawings.flatMap(({ GraphicObj }) => GraphicObj ?? []))]);
  },

  kwe_getExternalReferences(): kwe_CExternalReference[] {
    return linksOfCharts(this.getAllCharts()).map((link) => link.getKweLink());
  },
  kwe_openExternalReference: (link: kwe_CExternalReference): kwe_CExternalReference | null => link,

  changeCharts(change: () => void): void {
    // In view mode `change` never runs, yet callers still send their event.
    if (!this.isViewMode) this.logicDocument?.changeDrawings(historydescription_CommonDrawings_ChangeChart, change);
  },
  /** Charts keep what they show. */
  kwe_removeExternalReferences(links: readonly kwe_CExternalReference[]): void {
    this.changeCharts(() => links.flatMap(chartsOf).forEach(unlinkChart));
    this.sendEvent('kwe_onUpdateExternalReferenceList');
  },
  /** The same charts with another source. They are linked to it once they show what it holds. */
  kwe_changeExternalReference(link: kwe_CExternalReference, source: SourceOfHost): kwe_CExternalReference | null {
    const charts = chartsOf(link);
    if (charts.length === 0 || !source.path) return null;
    const changed = new ChartLink(charts);
    changed.setSource(source);
    return changed.getKweLink();
  },
  /** Lets charts show what `show` puts into them, as one step to undo. Answers what `show` says. */
  updateCharts<Answer>(link: kwe_CExternalReference, show: (charts: readonly CChartSpace[]) => Answer): Answer | null {
    const charts = chartsOf(link);
    // Stays null if `show` is not run, as in view mode.
    let answer: Answer | null = null;
    this.changeCharts(() => {
      answer = show(charts);
      // Only false itself keeps the old paths; null or undefined lets the charts be linked.
      if (answer === false) return;
      for (const { externalReference } of charts)
        if (externalReference && externalReference.path !== link.kwe_getId())
          externalReference.setPath(link.kwe_getId());
    });
    this.sendEvent('kwe_onUpdateExternalReferenceList');
    return answer;
  },
});
