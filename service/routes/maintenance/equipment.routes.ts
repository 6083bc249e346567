/** Equipment and its photos. The bytes go straight to the storage; the machine keeps the key. */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { TIPOS_DE_FOTO_ADMITIDOS } from '@/common/rules/orders/message-limits';
import { equipment } from '@main/powersync/tables/maintenance.tables';
import { crudRoutes } from '../../core/crud-routes';
import { Refusal } from '../../core/errors';
import { readBody } from '../../core/fields';
import { route, type Call } from '../../core/routes';
import type { Row } from '../../core/rows';

const KEY_PREFIX = 'equipment-photos/';

const upload = z.strictObject({ mimeType: z.enum(TIPOS_DE_FOTO_ADMITIDOS) });

/** Only what was stored as a machine's photo, so that nobody reads another file through it. */
function requirePhoto(call: Call, row: Row): Row {
  const key = row.photo_r2_key;
  if (typeof key === 'string' && !(key.startsWith(KEY_PREFIX) && call.objects.sizeOf(call.session.gymId, key)))
    throw new Refusal(400, 'La foto no llegó al almacenamiento. Súbela de nuevo.');
  return row;
}

export default [
  // Whoever adds a machine gives it its first photo.
  route('POST /equipment/photo-upload-url', ['maintenance:update', 'maintenance:create'], (call) => {
    readBody(call.body, upload);
    const r2Key = KEY_PREFIX + randomUUID();
    return { uploadUrl: call.storageAddress + call.objects.pathFor('PUT', call.session.gymId, r2Key), r2Key };
  }),
  ...crudRoutes({
    path: '/equipment',
    table: equipment,
    rights: { create: 'maintenance:create', update: 'maintenance:update', delete: 'maintenance:delete' },
    beforeCreate: requirePhoto,
    beforeUpdate: requirePhoto,
  }),
];
