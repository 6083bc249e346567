/** The second step of an import's page: the user gives the filled-in spreadsheet. */
import { CircleCheck, CloudUpload, FileSpreadsheet, Upload } from 'lucide-react';
import { useState } from 'react';
import { type FileRules, MEGABYTE } from '@/common/files/file-checks';
import { FilePicker } from '@/common/files/file-picker';
import { Badge } from '@/common/ui/display/badge';
import { TarjetaInicial } from './import-first-cards';

/**
 * The limit also stands in words in `tooLarge` and in the card's hint, so a change of `maxBytes`
 * has to reach all three.
 */
const RULES: FileRules = {
  accept: ['.xlsx', '.xls', '.csv'],
  maxBytes: 10 * MEGABYTE,
  wrongType: 'Formato no válido. Use archivos .xlsx, .xls o .csv',
  tooLarge: 'El archivo es demasiado grande (máximo 10MB)',
};

interface TarjetaDeArchivoProps {
  /** Its failures come back through `error`. */
  onFileSelect: (file: File) => Promise<void>;
  /**
   * While true, the picker gets a busy text, with the name of the selected file if there is one.
   */
  isLoading?: boolean;
  error?: string | null;
}

/**
 * Keeps the last file that the picker let through and the last refusal, and derives from them and
 * from the owner's `error` what the card shows.
 */
export function TarjetaDeArchivo({ onFileSelect, isLoading = false, error }: TarjetaDeArchivoProps) {
  // A later refusal doesn't clear it: the file is only hidden, through `accepted`.
  const [selected, setSelected] = useState<File | null>(null);
  const [refusal, setRefusal] = useState<string | null>(null);
  // A refusal by the picker goes before the owner's error, which may still be that of an earlier
  // file.
  const shownError = refusal ?? error;
  // With an error on show no file counts as accepted, so name, size and check mark give way to the
  // invitation to drop one.
  const accepted = shownError ? null : selected;

  return (
    <TarjetaInicial
      paso={2}
      titulo="Cargar Archivo"
      subtitulo="Arrastra o selecciona tu archivo Excel"
      icono={<CloudUpload aria-hidden className="size-5 text-secondary" />}
    >
      <FilePicker
        className="flex-1"
        rules={RULES}
        error={shownError ?? null}
        onRefused={setRefusal}
        onFile={(file) => {
          // Without this, the refusal of an earlier file would go on hiding the one just given.
          setRefusal(null);
          setSelected(file);
          // Not awaited: the card learns how it went through `isLoading` and `error`.
          void onFileSelect(file);
        }}
        busyText={
          isLoading && (
            <>
              Procesando archivo...
              {selected && <span className="block font-medium break-all text-main">{selected.name}</span>}
            </>
          )
        }
        text={accepted ? <span className="break-all">{accepted.name}</span> : 'Arrastra tu archivo'}
        hint={
          accepted ? (
            `${(accepted.size / 1024).toFixed(1)} KB - Archivo seleccionado`
          ) : (
            <span className="flex flex-col items-center gap-2">
              o haz clic para seleccionar
              <Badge>
                <FileSpreadsheet aria-hidden />
                .xlsx, .xls, .csv (máximo 10MB)
              </Badge>
            </span>
          )
        }
      >
        {accepted ? (
          <CircleCheck aria-hidden className="size-6 text-success" />
        ) : (
          <Upload aria-hidden className="size-6 text-secondary" />
        )}
      </FilePicker>
    </TarjetaInicial>
  );
}
