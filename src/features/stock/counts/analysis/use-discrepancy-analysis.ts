/** The analysis of one counted product for screens. */
import { useReport } from '@/common/replica/use-report';
import { branches } from '@main/powersync/tables/gym.tables';
import { inventoryCountLines } from '@main/powersync/tables/inventory.tables';
import { inventoryAdjustments } from '@main/powersync/tables/products.tables';
import { COUNT_QUERY_KEYS } from '../records/count-queries';
import { readBranchCount } from '../sheet/count-candidates';
import { loadDiscrepancyAnalysis } from './load-discrepancy-analysis';

/** Live, because a sale that is still on its way to the server changes it. Its data is null for an unknown line. */
export const useDiscrepancyAnalysis = (countId: string, productId: string) =>
  useReport(
    [...COUNT_QUERY_KEYS.ALL, 'analysis', countId, productId],
    async () => loadDiscrepancyAnalysis(countId, productId, await readBranchCount()),
    { tables: [inventoryCountLines, inventoryAdjustments, branches] },
  );
