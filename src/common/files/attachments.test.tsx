import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { popupHasFocus } from '@/common/testing/popup-focus';
import { errorResult, okResult } from '@main/bridge/envelope';
import { renderScreen } from '../testing/render-screen';
import type { Attachment } from './attachment';
import { AttachmentList } from './attachment-list';
import { AttachmentPreviewDialog, PDFPreview } from './attachment-preview-dialog';
import { FilePicker } from './file-picker';
import { sha256Of, signAndUpload } from './sign-and-upload';
import { useAttachmentPreview } from './use-attachment-preview';

const fileOf = (name: string, type: string, size = 1) => new File([new Uint8Array(size)], name, { type });
const RULES = { accept: ['application/pdf', '.xlsx'], maxBytes: 1536 };
const button = (name: string) => page.getByRole('button', { name, exact: true });

function drop(...files: File[]) {
  const dataTransfer = new DataTransfer();
  for (const file of files) dataTransfer.items.add(file);
  page
    .getByRole('button')
    .element()
    .dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true }));
}

test('the picker hands on the first file that is dropped, if it passes, and none while it is busy', async () => {
  const taken: string[] = [];
  const picker = (busyText?: string) => (
    <FilePicker rules={RULES} busyText={busyText} onFile={({ name }) => taken.push(name)} />
  );
  const { rerender } = await renderScreen(picker());

  drop(fileOf('grande.pdf', 'application/pdf', 1537));
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('El archivo grande.pdf excede el tamaño máximo de 1.5 KB');
  drop(fileOf('foto.png', 'image/png'));
  await expect.element(page.getByRole('alert')).toHaveTextContent('El tipo de archivo image/png no está permitido');
  drop(fileOf('justo.pdf', 'application/pdf', 1536), fileOf('segundo.pdf', 'application/pdf'));
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();

  const chooser = document.querySelector<HTMLInputElement>('input[type=file]')!;
  await userEvent.upload(chooser, fileOf('DATOS.XLSX', ''));
  expect(chooser.files).toHaveLength(0);

  await rerender(picker('Subiendo archivo...'));
  drop(fileOf('tarde.pdf', 'application/pdf'));
  expect(taken).toEqual(['justo.pdf', 'DATOS.XLSX']);
});

test('a file is stored under the type it was signed for, and a failure of the storage is told in Spanish', async () => {
  const fetched = vi.spyOn(window, 'fetch').mockResolvedValueOnce(new Response());
  const file = new Blob(['abc'], { type: 'image/jpg' });
  const sign = async (type: string) => okResult({ uploadUrl: 'https://storage.test/a', r2Key: type });
  expect(await signAndUpload({ file, sign })).toMatchObject({ data: { r2Key: 'image/jpeg', mimeType: 'image/jpeg' } });
  expect(fetched.mock.lastCall?.[1]?.headers).toEqual({ 'Content-Type': 'image/jpeg' });
  expect(await sha256Of(file)).toBe('ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad');

  fetched.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  expect(await signAndUpload({ file, sign })).toMatchObject({
    error: { message: 'No se pudo subir el archivo. Revisa tu conexión.' },
  });
  const refusal = errorResult('FORBIDDEN', 'No puedes subir comprobantes');
  expect(await signAndUpload({ file, sign: async () => refusal })).toEqual(refusal);
  expect(fetched).toHaveBeenCalledTimes(2);
});

const PICTURE = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 3"/>')}`;
const FILES: Attachment[] = [
  {
    id: 'image',
    fileName: 'ticket.svg',
    fileType: 'image/svg+xml',
    fileSize: 1536,
    uploadedAt: '2026-03-09 02:16:50.27',
  },
  { id: 'pdf', fileName: 'factura.pdf', fileType: 'application/pdf' },
  { id: 'word', fileName: 'carta.doc', fileType: 'application/msword' },
];

function Attachments({
  sign,
  onDownload = () => {},
}: {
  sign: (file: Attachment) => Promise<string | null>;
  onDownload?: () => void;
}) {
  const { preview, dialog } = useAttachmentPreview(sign);
  return (
    <>
      <AttachmentList attachments={FILES} onPreview={preview} />
      <AttachmentPreviewDialog {...dialog} onDownload={onDownload} />
    </>
  );
}

test('an image is previewed and zoomed within its limits by keyboard, and the focus returns to its row', async () => {
  await renderScreen(<Attachments sign={async () => PICTURE} />);
  await expect.element(page.getByText('1.5 KB • 8 mar 2026, 20:16')).toBeVisible();
  await expect.element(button('Ver carta.doc')).not.toBeInTheDocument();
  await button('Ver ticket.svg').click();
  await expect.element(button('Reset Zoom')).toBeDisabled();
  await popupHasFocus();

  for (const [name, limit] of [
    ['Zoom Out', '50%'],
    ['Zoom In', '300%'],
    ['Reset Zoom', '100%'],
  ] as const) {
    button(name).element().focus();
    await userEvent.keyboard('{Enter}'.repeat(12));
    await expect.element(page.getByText(limit, { exact: true })).toBeVisible();
    await expect.element(button(name)).toBeDisabled();
  }
  button('Download').element().focus();
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Ver ticket.svg')).toHaveFocus();
});

test('a file that arrives after its preview was closed does not show in the next one, which offers the download', async () => {
  let arrive = (_address: string) => {};
  const slow = new Promise<string>((resolve) => (arrive = resolve));
  const onDownload = vi.fn();
  await renderScreen(
    <Attachments sign={({ id }) => (id === 'image' ? slow : Promise.resolve('/refused'))} onDownload={onDownload} />,
  );
  await button('Ver ticket.svg').click();
  await expect.element(page.getByText('Loading preview...')).toBeVisible();
  await button('Close').click();

  vi.spyOn(window, 'fetch').mockResolvedValueOnce(new Response(null, { status: 403 }));
  await button('Ver factura.pdf').click();
  await expect.element(page.getByText('No se pudo cargar el archivo (HTTP 403)')).toBeVisible();
  arrive(PICTURE);
  await button('Download File Instead').click();
  expect(onDownload).toHaveBeenCalledOnce();
  expect(document.querySelector('img')).toBeNull();
});

test('the PDF viewer treats any data as a PDF, releases its address, and says what is wrong with bad data', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { rerender } = await renderScreen(
    <PDFPreview fileName="a.pdf" data={`data:text/html;base64,${btoa('<p>hola')}`} />,
  );
  await expect.element(page.getByText('Viewing: a.pdf')).toBeVisible();
  const { src } = document.querySelector('iframe')!;
  const content = await (await fetch(src)).blob();
  expect([content.type, await content.text()]).toEqual(['application/pdf', '<p>hola']);

  await rerender(<PDFPreview fileName="a.pdf" data="data:application/pdf,x" />);
  await expect.element(page.getByRole('alert')).toHaveTextContent('Error loading PDFNo base64 data found in URI');
  await expect(fetch(src)).rejects.toThrow('Failed to fetch');
});
