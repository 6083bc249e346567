/** Saves the people of a window as a spreadsheet. */
import { FileSpreadsheet } from 'lucide-react';
import { useRef, useState } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { saveSpreadsheet } from '@/common/spreadsheets/write-spreadsheet';
import { Button } from '@/common/ui/controls/button';
import { toast } from '@/common/ui/feedback/toast';
import { buildExposureExport, type ExposureExportInput } from './exposure-export';

/**
 * The zone is left out of the props because the button takes it from the gym's clock settings
 * itself.
 */
export function ExportExposureButton(input: Omit<ExposureExportInput, 'zone'>) {
  const zone = useGymTimeZone();
  // Only drives the look of the button. The ref below is what turns a second press away.
  const [isExporting, setIsExporting] = useState(false);
  // Not React state: a second press can arrive before the next render.
  const isBusy = useRef(false);

  // The ref is set before the first await, so a second call returns at once. Building the sheet is
  // inside the try as well, so an error there also reaches the toast.
  async function save() {
    if (isBusy.current) return;
    isBusy.current = true;
    setIsExporting(true);
    try {
      const { fileName, sheet } = buildExposureExport({ ...input, zone });
      await saveSpreadsheet(fileName, [sheet]);
    } catch (error) {
      console.warn('[Counts] The export of the people failed:', error);
      toast.error('No se pudo generar el archivo de Excel.');
    } finally {
      // Runs after a failure too, otherwise the button would stay blocked.
      isBusy.current = false;
      setIsExporting(false);
    }
  }

  return (
    <Button
      variant="neutral"
      outline
      size="small"
      icon={<FileSpreadsheet aria-hidden />}
      isLoading={isExporting}
      onClick={() => void save()}
    >
      Exportar
    </Button>
  );
}
