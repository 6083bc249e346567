/*
 * Sends HTTP failures through `normalizeRoleFailure` and then `describeSaveFailure`, so the tables
 * check both steps and the order of the cases. They cover the titles, the uncertain flag, the
 * lists made from the answer and the translated validation messages.
 */
import { expect, test } from 'vitest';
import { HttpError } from '@/common/rest/http-error';
import { describeSaveFailure } from './failure-texts';
import { normalizeRoleFailure } from './role-access-client';

const textOf = (status: number, body: unknown, meta = false) =>
  describeSaveFailure(normalizeRoleFailure(new HttpError({ status, body }), 'Falló'), { meta });

// Some codes appear with both values of `meta`, since a rename and a save of grants word the same
// answer differently. The 502 row carries a known code to show that the status wins over it.
test.each([
  [409, 'NOMBRE_DE_ROL_REPETIDO', true, 'Ese nombre ya lo tiene otro rol'],
  [409, 'ARBOL_DE_ACCESO_VIEJO', true, 'Este rol no se puede cambiar'],
  [400, 'PERFIL_DE_ACCESO_INVALIDO', true, 'No se pudo cambiar el nombre del rol'],
  [502, 'ACCESO_QUE_NO_TIENES', false, 'No hubo respuesta del servidor'],
  [409, 'ARBOL_DE_ACCESO_VIEJO', false, 'Esta versión de Nubo Desk ya no puede guardar roles'],
  [409, 'ARBOL_DE_ACCESO_MAS_NUEVO', false, 'El servidor se está actualizando'],
  [403, 'ACCESO_QUE_NO_TIENES', false, 'No puedes dar lo que tú no tienes'],
  [403, 'FORBIDDEN', true, 'No puedes editar este rol'],
  [400, 'PERFIL_DE_ACCESO_INVALIDO', false, 'El servidor no aceptó este perfil'],
  [404, undefined, true, 'Este rol ya no existe'],
  [409, undefined, false, 'No se pudo guardar el rol'],
  [429, undefined, true, 'No se pudo cambiar el nombre del rol'],
])('%i %s (renaming: %s) is "%s"', (status, code, meta, title) => {
  expect(textOf(status, { code }, meta)).toMatchObject({ title, uncertain: status === 502 });
});

// A null status otherwise means that no answer came and the save may have happened. Here nothing
// was sent, so the code has to be looked at first.
test('a write that the preview refused is certain, although it has no status', () => {
  const failure = { status: null, code: 'PREVIEW_WRITE_BLOCKED', message: 'Sal', body: null };
  expect(describeSaveFailure(failure)).toMatchObject({ title: 'Estás en «Ver como»', uncertain: false });
});

// Malformed entries are mixed in: null becomes «un permiso», the number 7 is dropped, and a string
// in place of a list gives no items.
test.each([
  [
    403,
    {
      code: 'ACCESO_QUE_NO_TIENES',
      faltantes: [{ key: 'finance.cash_cut', wants: 'open' }, null],
      permisos: ['cash_cut:read', 7],
    },
    ['Gestión Financiera › Corte de Caja (abrirla)', 'un permiso', 'Permiso «Corte de Caja: ver»'],
  ],
  [403, { code: 'ACCESO_QUE_NO_TIENES', faltantes: 'todo' }, []],
  [
    400,
    {
      code: 'PERFIL_DE_ACCESO_INVALIDO',
      problemas: [{ code: 'orphan', key: 'loans.active' }, { code: 'unknown', key: 'sauna' }, {}],
    },
    [
      '«Préstamos › Préstamos Activos»: el rol no ve la pantalla donde está.',
      '«sauna» ya no existe en esta versión de los permisos.',
      'Un permiso',
    ],
  ],
])('what the server names becomes a list, case %#', (status, body, items) => {
  expect(textOf(status, body).items).toEqual(items);
});

// The messages may come as a list or as one string. The part without a translation stays as it
// came.
test.each([[['Name must be a string', 'otra cosa']], ['name must be a string. otra cosa']])(
  'the validation message %j is translated',
  (message) => expect(textOf(400, { message }).message).toBe('El nombre del rol no es válido. otra cosa'),
);
