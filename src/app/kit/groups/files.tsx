/** File picker, attachment list and viewer, and spreadsheets. */
import { useState } from 'react';
import type { Attachment } from '@/common/files/attachment';
import { AttachmentList } from '@/common/files/attachment-list';
import { AttachmentPreviewDialog } from '@/common/files/attachment-preview-dialog';
import { MEGABYTE } from '@/common/files/file-checks';
import { FilePicker } from '@/common/files/file-picker';
import { useAttachmentPreview } from '@/common/files/use-attachment-preview';
import { type FilaDeExcel, leerArchivoExcel } from '@/common/spreadsheets/read-spreadsheet';
import { saveSpreadsheet } from '@/common/spreadsheets/write-spreadsheet';
import { Button } from '@/common/ui/controls/button';
import { toast } from '@/common/ui/feedback/toast';
import { errorMessageOr } from '@main/bridge/envelope';
import { type KitGroup, Row, Section } from '../section';

/**
 * Shared by the working picker and the three fixed states. HINT states the same formats and the 10
 * MB limit in words, so both must change together.
 */
const RULES = { accept: ['application/pdf', 'image/jpeg', 'image/png'], maxBytes: 10 * MEGABYTE };
const HINT = 'PDF o imágenes (máx. 10 MB)';

/**
 * The stream Length of 46 counts the 45 characters of the drawing line plus its line break, so
 * editing the visible invoice text means updating it. The text must also stay within Latin-1,
 * because btoa throws on characters above that range.
 */
const SAMPLE_PDF = `data:application/pdf;base64,${btoa(`%PDF-1.1
1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj 2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1>>endobj
3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 396]/Contents 4 0 R
/Resources<</Font<</F1<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>>>>>>>endobj
4 0 obj<</Length 46>>stream
BT /F1 28 Tf 60 300 Td (Factura A-1043) Tj ET
endstream endobj trailer<</Root 1 0 R>>`)}`;

/**
 * Adds to an attachment the place its content is loaded from; null means that there is none to
 * load.
 */
type SampleFile = Attachment & { address: string | null };

/**
 * The Z marks UTC, and the hour is just past two in the morning: at UTC-6 it is still 20:16 on the
 * previous day.
 */
const uploadedAt = '2026-03-09 02:16:50.27Z';
/**
 * Each entry is a different case: a PDF held in a data address, an image served by the app, an
 * image without an address, and a Word document that has no size and a very long name.
 */
const SAMPLES: SampleFile[] = [
  {
    id: '1',
    fileName: 'factura-luz.pdf',
    fileType: 'application/pdf',
    fileSize: 184_320,
    uploadedAt,
    address: SAMPLE_PDF,
  },
  { id: '2', fileName: 'logotipo.png', fileType: 'image/png', fileSize: 1536, uploadedAt, address: '/icon.png' },
  { id: '3', fileName: 'no-carga.jpg', fileType: 'image/jpeg', fileSize: 2_400_000, uploadedAt, address: null },
  {
    id: '4',
    fileName: `cotización ${'de la caminadora '.repeat(6)}.doc`,
    fileType: 'application/msword',
    uploadedAt,
    address: null,
  },
];

function Attachments() {
  const [files, setFiles] = useState(SAMPLES);
  // The callback resolves a file to its address, and it is async although the address is already
  // at hand. For the third and fourth samples it resolves to null.
  const { preview, dialog } = useAttachmentPreview(async ({ address }: SampleFile) => address);
  const download = () => toast.info('Aquí se abriría el archivo');
  // Builds the entry from the browser's File and puts it first. The random id cannot clash with
  // the samples' 1 to 4, and the updater form works on the latest list, so several files added in
  // a row do not overwrite one another.
  const add = (file: File) => {
    const added = { id: crypto.randomUUID(), fileName: file.name, fileType: file.type, fileSize: file.size };
    // An object address lets the chosen file be previewed from memory, without any upload.
    setFiles((current) => [{ ...added, address: URL.createObjectURL(file) }, ...current]);
  };
  return (
    <Section title="Adjuntos" note="elige o arrastra uno para verlo">
      <FilePicker multiple rules={RULES} hint={HINT} onFile={add} />
      <AttachmentList
        attachments={files}
        onPreview={preview}
        onDownload={download}
        onRemove={(file) => setFiles(files.filter((other) => other !== file))}
      />
      <AttachmentPreviewDialog {...dialog} onDownload={download} />
    </Section>
  );
}

const PickerStates = () => (
  <Section title="Selector de archivos" note="ocupado, con error y sin permiso">
    <FilePicker rules={RULES} hint={HINT} onFile={() => {}} busyText="Subiendo archivo..." />
    <FilePicker rules={RULES} hint={HINT} onFile={() => {}} error="No se pudo subir el archivo. Revisa tu conexión." />
    <FilePicker rules={RULES} hint={HINT} onFile={() => {}} text="Sin logo" disabled />
  </Section>
);

/**
 * The four widths match the four columns in order. The code is wrapped as text because a number
 * would lose its leading zero: 0750123456789 would become 750123456789. The drop-down range D2:D21
 * is the categoria column, twenty rows starting below the header.
 */
const SAMPLE_SHEET = {
  name: 'Productos',
  widths: [32, 18, 12, 14],
  rows: [
    ['nombre', 'codigo', 'precio', 'categoria'],
    ['Agua natural 1 L', { text: '0750123456789' }, 19.9, 'Bebidas'],
  ],
  dropDowns: [
    { cells: 'D2:D21', source: '"Bebidas,Ropa"', errorTitle: 'Valor inválido', errorText: 'Elige de la lista' },
  ],
};

/**
 * Picking a file shows the busy text, then either the error or the first five rows as JSON, keyed
 * by their __fila. The sample download is separate and does not touch this state.
 */
function Spreadsheets() {
  // One object holds the whole outcome, and each setRead replaces it entirely. Starting a new read
  // therefore removes the earlier rows or error without a separate reset.
  const [read, setRead] = useState<{ rows?: FilaDeExcel[]; error?: string; isBusy?: boolean }>({});
  const readFile = (file: File) => {
    setRead({ isBusy: true });
    // The codigo column named here is the header that SAMPLE_SHEET writes, so a downloaded sample
    // can be picked again to try the text handling. Passing both handlers to one then means the
    // second deals with failures of the read itself.
    leerArchivoExcel(file, { columnasDeFecha: ['fecha'], columnasDeTexto: ['codigo'] }).then(
      (rows) => setRead({ rows }),
      (error: unknown) => setRead({ error: errorMessageOr(error, '') }),
    );
  };
  return (
    <Section title="Hojas de cálculo" note="la biblioteca se carga al usarla" wide>
      <FilePicker
        rules={{ accept: ['.xlsx', '.xls', '.csv'], maxBytes: 10 * MEGABYTE }}
        hint=".xlsx, .xls o .csv"
        busyText={read.isBusy && 'Procesando archivo...'}
        error={read.error}
        onFile={readFile}
      />
      {read.rows?.slice(0, 5).map((row) => (
        <code key={row.__fila} className="text-sm">
          {JSON.stringify(row)}
        </code>
      ))}
      <Row>
        <Button variant="neutral" onClick={() => saveSpreadsheet('muestra.xlsx', [SAMPLE_SHEET])}>
          Descargar muestra
        </Button>
      </Row>
    </Section>
  );
}

export const group: KitGroup = { title: 'Archivos', sections: [Attachments, PickerStates, Spreadsheets] };
