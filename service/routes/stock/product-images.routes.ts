/** Pictures of products. The bytes go straight to the storage; the product keeps the key. */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { products } from '@main/powersync/tables/products.tables';
import { Refusal } from '../../core/errors';
import { readBody } from '../../core/fields';
import { changeRow, requireOwn } from '../../core/resources';
import type { Right } from '../../core/rights';
import { route } from '../../core/routes';

/**
 * Keys issued below start with this, and `image` takes no key without it. An object of another
 * kind, such as 'gym-logo/animo.png', therefore cannot become a product's picture.
 */
const KEY_PREFIX = 'product-images/';

/** Whoever creates a product gives it its first picture. */
const SET_IMAGE: Right = ['inventory:update', 'inventory:create'];

const upload = z.strictObject({ mimeType: z.enum(['image/jpeg', 'image/png', 'image/webp', 'image/gif']) });
const image = z.strictObject({ imageUrl: z.string().startsWith(KEY_PREFIX) });

export default [
  route('POST /products/image-upload-url', SET_IMAGE, (call) => {
    // The body is read for its check alone: a type outside the list, such as image/svg+xml, ends
    // the call before a key is made.
    readBody(call.body, upload);
    const r2Key = KEY_PREFIX + randomUUID();
    return { uploadUrl: call.storageAddress + call.objects.pathFor('PUT', call.session.gymId, r2Key), r2Key };
  }),
  route('POST /products/:id/image', SET_IMAGE, (call) => {
    const { id } = requireOwn(call, products, call.params.id!);
    const { imageUrl } = readBody(call.body, image);
    // A size of 0 counts like no object at all. Without this check a product could keep a key
    // whose upload failed or never began.
    if (!call.objects.sizeOf(call.session.gymId, imageUrl))
      throw new Refusal(400, 'La foto no llegó al almacenamiento. Súbela de nuevo.');
    return changeRow(call, products, id, { image_url: imageUrl });
  }),
  route('DELETE /products/:id/image', 'inventory:update', (call) =>
    changeRow(call, products, call.params.id!, { image_url: null }),
  ),
];
