/*
 * The tests mount the review table and the row editor together over one list of rows and use them
 * as a user would, with clicks and keys. Rows start as spreadsheet cells, which `rowsOf` turns
 * into reviewed rows; the `Review` component then holds them in state along with the row being
 * edited. A removal, an inclusion or a saved edit sends the complete list through `revisarFilas`
 * again, so states and tab counts follow from the rows as they are now. What the tests check is
 * mostly visible text, focus and those counts.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { FilaDeExcel } from '@/common/spreadsheets/read-spreadsheet';
import { renderScreen } from '@/common/testing/render-screen';
import { button, discardChanges, expectNoText, expectText, field } from '@/common/testing/screen-actions';
import type { ContextoDeCatalogo } from '../checks/catalogue';
import { filasDelArchivo, type FilaDeProducto } from '../checks/product-rows';
import { aplicarEdicion, estadisticasDeRevision, revisarFilas } from '../checks/review-pass';
import { TablaDeRevision } from './product-review-table';
import { EditorDeFila } from './product-row-editor';

/**
 * The tests depend on these entries: a row named «Guantes» meets the existing product, «Bebidas»
 * is the category that `rowsOf` gives by default, and «Tés» and «caja» are absent on purpose.
 */
const CATALOGUE: ContextoDeCatalogo = {
  categorias: [{ id: 'c1', nombre: 'Bebidas', activa: true }],
  proveedores: [{ id: 's1', nombre: 'Distribuidora Ávila' }],
  unidades: [
    { id: 'u1', nombre: 'Litro', abreviatura: 'L' },
    { id: 'u2', nombre: 'Pieza', abreviatura: 'PZ' },
  ],
  productos: [{ id: 'p1', nombre: 'Guantes', sku: 'GUA-1', codigo: null }],
  productosConVariantes: [],
  tasaSucursal: 0.16,
  hoy: '2026-03-10',
  margenDeCaducidad: 3,
};

/** The review step as its page holds it. */
function Review({ initial }: { initial: FilaDeProducto[] }) {
  const [filas, setFilas] = useState(initial);
  const [edited, setEdited] = useState<FilaDeProducto | null>(null);
  // The review takes the complete list, because the verdict on one row can depend on another, as
  // with a SKU that two rows share.
  const review = (next: FilaDeProducto[]) => setFilas(revisarFilas(next, CATALOGUE));
  const change = (id: string, changed: (fila: FilaDeProducto) => FilaDeProducto) =>
    review(filas.map((fila) => (fila.id === id ? changed(fila) : fila)));
  return (
    <>
      <TablaDeRevision
        filas={filas}
        estadisticas={estadisticasDeRevision(filas)}
        onEditar={setEdited}
        onQuitar={(id) => review(filas.filter((fila) => fila.id !== id))}
        onQuitarEn={(estado) => review(filas.filter((fila) => fila.estado !== estado))}
        onIncluirDuplicado={(id, incluirDuplicado) => change(id, (fila) => ({ ...fila, incluirDuplicado }))}
      />
      <EditorDeFila
        fila={edited}
        filas={filas}
        contexto={CATALOGUE}
        onOpenChange={(open) => open || setEdited(null)}
        onGuardar={(id, datos) => change(id, (fila) => aplicarEdicion(fila, datos))}
      />
    </>
  );
}

/**
 * Cells that a test does not name get a default, so a bare `{ Nombre: 'Agua' }` still has a
 * category and a price. `__fila` comes after the spread and counts from 3, so the first row given
 * is the «fila 3» of the button labels.
 */
const rowsOf = (...rows: Record<string, string | number>[]): FilaDeProducto[] => {
  const sheet: FilaDeExcel[] = rows.map((row, at) => ({
    Nombre: '',
    Categoría: 'Bebidas',
    Precio: 20,
    ...row,
    __fila: at + 3,
  }));
  return revisarFilas(filasDelArchivo(sheet).filas, CATALOGUE);
};

/**
 * The text includes the count, as in «Listas 60». A state without rows has no tab, so comparing
 * the list also proves which states are absent.
 */
const tabs = () =>
  page
    .getByRole('tab')
    .elements()
    .map((tab) => tab.textContent);
/**
 * One is subtracted for the header row. Only the rows of the page on screen are counted, not the
 * whole list.
 */
const shownRows = () => page.getByRole('row').elements().length - 1;

test('filters, search, pages and removal of all rows with errors', async () => {
  const good = Array.from({ length: 60 }, (_, at) => ({ Nombre: `Agua ${at}`, SKU: `AGUA-${at}` }));
  // The first price cannot be read and the other three are zero; both kinds must end up as errors.
  const bad = Array.from({ length: 4 }, (_, at) => ({
    Nombre: `Jugo ${at}`,
    SKU: `JUGO-${at}`,
    Precio: at === 0 ? 'x' : 0,
  }));
  await renderScreen(<Review initial={rowsOf(...good, ...bad)} />);
  expect(tabs()).toEqual(['Todas 64', 'Listas 60', 'Con error 4']);
  await expectText('1–50 de 64');
  await button('Página siguiente').click();
  await expectText('51–64 de 64');

  // The accent and the lower case differ from «Jugo 1» on purpose: the search has to ignore both.
  await field('Buscar en la revisión').fill('júgo 1');
  await expect.poll(shownRows).toBe(1);
  // The search stays on, so a single row is visible here, yet the confirmation speaks of 4. The
  // removal goes by state and not by what the search leaves on screen.
  await page.getByRole('tab', { name: 'Con error' }).click();
  await button('Quitar esta fila').click();
  await expectText(
    'Se quitarán 4 filas «Con error» de esta revisión. Tu archivo no cambia: si las corriges en Excel, puedes subirlo otra vez.',
  );
  await button('Quitar').click();
  // The error tab goes with its last row. The 60 good rows are still there, but the table is empty
  // because the filtering outlives the removal.
  await expect.poll(tabs).toEqual(['Todas 60', 'Listas 60']);
  await expectText('No hay filas con ese filtro');
});

test('a possible duplicate is included and excluded, and a row that goes hands the focus to the next', async () => {
  await renderScreen(<Review initial={rowsOf({ Nombre: 'Guantes' }, { Nombre: 'Agua' }, { Nombre: 'Sal' })} />);
  // Row 3 shares its name with a catalogue product. Once included it counts as «Con aviso», which
  // gives 2 ready and 1 with a warning.
  await button('Incluir fila 3').click();
  await expect.element(button('Excluir fila 3')).toHaveFocus();
  expect(tabs()).toEqual(['Todas 3', 'Listas 2', 'Con aviso 1']);
  // The button changed its label but kept the focus, so Enter alone takes the inclusion back.
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Incluir fila 3')).toHaveFocus();
  // The second click of the double click must not remove row 5 as well, although the focus has
  // moved there; two rows remain.
  await button('Quitar fila 4').dblClick();
  await expect.element(button('Quitar fila 5')).toHaveFocus();
  expect(shownRows()).toBe(2);
});

test('the editor judges while the user types, and saves only what was typed', async () => {
  await renderScreen(
    <Review
      initial={rowsOf(
        { Nombre: 'Agua', SKU: 'AGUA-1', Unidad: 'litro', IVA: '0.1', Precio: '', Caducidad: 'marzo 2027' },
        { Nombre: 'Té', Unidad: 'caja', Categoría: 'Tés' },
      )}
    />,
  );
  await button('Editar fila 4').click();
  await expectText('Generado: PROD-0001. Escribe el tuyo si lo tienes.');
  await expectText('caja (no existe)');
  // Row 3 already has this SKU. The error shows before anything is saved.
  await field('SKU · opcional').fill('AGUA-1');
  await expect.element(page.getByRole('alert').getByText('El SKU AGUA-1 se repite en el archivo')).toBeVisible();
  await field('SKU · opcional').fill('');
  await expectText('Generado: PROD-0001. Escribe el tuyo si lo tienes.');
  await page.getByRole('combobox', { name: 'Unidad' }).click();
  await page.getByRole('option', { name: 'L — Litro' }).click();
  await page.getByRole('checkbox', { name: 'Participa en descuentos' }).click();
  await expectNoText('caja (no existe)');
  await expectText('No existe: se creará al importar.');
  await button('Guardar cambios').click();
  // Row 4 is ready although its category is new; the one error left is row 3, which has no price.
  await expect.poll(tabs).toEqual(['Todas 2', 'Listas 1', 'Con error 1']);

  await button('Editar fila 3').click();
  await expect.element(page.getByRole('combobox', { name: 'Unidad' })).toHaveTextContent('L — Litro');
  await expect.element(page.getByRole('combobox', { name: 'IVA' })).toHaveTextContent('0.1');
  await expectText('La caducidad va como AAAA-MM-DD (ej. 2027-03-31). El archivo dice «marzo 2027»');
  // The date field looks empty while the cell still says «marzo 2027». Delete has to clear that
  // hidden text, and its error leaves the list.
  await field('Caducidad del lote inicial · opcional').click();
  await userEvent.keyboard('{Delete}');
  await expect
    .element(page.getByRole('list', { name: 'Problemas de la fila' }))
    .toHaveTextContent('Falta el precio de ventaUna tasa de 10 % no es común en México (0 %, 8 % o 16 %)');
  // The cell's rate of 0.1 means 10 %, so 22 / 1.10 = 20.00 before tax.
  await field('Precio de venta (con IVA) *').fill('22');
  await expectText('Sin impuesto: $20.00');
  await discardChanges(() => userEvent.keyboard('{Escape}'));
  await expect.poll(tabs).toEqual(['Todas 2', 'Listas 1', 'Con error 1']);
});

test('pictures: none from the gym’s own network, and a sign for one that does not load', async () => {
  const requested = vi.fn<(address: string) => void>();
  const observer = new PerformanceObserver((list) => list.getEntries().forEach(({ name }) => requested(name)));
  observer.observe({ type: 'resource' });
  await renderScreen(
    <Review
      initial={rowsOf(
        { Nombre: 'Uno', Imagen: 'http://127.0.0.1:9/a.png' },
        { Nombre: 'Dos', Imagen: 'http://impresora.local/a.png' },
        { Nombre: 'Tres', Imagen: 'a.png' },
        { Nombre: 'Cuatro' },
      )}
    />,
  );
  // Three rows without a picture and one that fails to load account for the four rows.
  await expect.poll(() => page.getByRole('img', { name: 'Sin imagen' }).elements().length).toBe(3);
  await expect.element(page.getByRole('img', { name: 'La imagen no carga' })).toBeVisible();
  observer.disconnect();
  // The observer also hears of the page's other resources, so only addresses with the picture's
  // file name count.
  expect(requested.mock.calls.flat().filter((address) => /a\.png/.test(address))).toEqual([]);
});
