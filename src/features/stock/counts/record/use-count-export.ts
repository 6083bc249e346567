/** Saves the record of a count as a spreadsheet, one at a time. */
import { useRef, useState } from 'react';
import type { FigureMode } from '@/common/access/effective-access';
import { saveSpreadsheet } from '@/common/spreadsheets/write-spreadsheet';
import { toast } from '@/common/ui/feedback/toast';
import type { CountWithCosts } from '../records/count-costs';
import { readCountLines } from '../records/count-reads';
import { useBranchCount } from '../sheet/count-candidates';
import { buildCountRecordExport } from './count-record-export';
import { countAsSeen, lineAsSeen } from './seen-values';

/** `mode` is what the calling page shows of the values: the file must not tell more. */
export function useCountExport(mode: FigureMode) {
  const showBranch = useBranchCount() > 1;
  const [exportingId, setExportingId] = useState<string | null>(null);
  // Not React state: a second press can arrive before the next render.
  const isExporting = useRef(false);

  async function exportCount(count: CountWithCosts) {
    if (isExporting.current) return;
    isExporting.current = true;
    setExportingId(count.id);
    try {
      const lines = await readCountLines(count.id, { byValue: mode === 'show' });
      const { fileName, sheet } = buildCountRecordExport({
        count: countAsSeen(count, mode),
        lines: lines.map((line) => lineAsSeen(line, mode)),
        showBranch,
      });
      await saveSpreadsheet(fileName, [sheet]);
      toast.success(`Acta exportada · ${fileName}`);
    } catch (error) {
      console.warn('[Counts] The export failed:', error);
      toast.error('No se pudo generar el archivo del acta');
    } finally {
      isExporting.current = false;
      setExportingId(null);
    }
  }

  return { exportCount, exportingId };
}
