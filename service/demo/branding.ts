/** The gym's logo, shown in the interface and printed on top of every ticket. */
import { branchTicketBranding, gymBranding } from '@main/powersync/tables/gym.tables';
import { Clock } from '../core/clock';
import { ObjectStorage } from '../core/object-storage';
import type { DemoBuilder } from './builder';
import logo from './logo.png?inline';

const KEY = 'gym-logo/animo.png';
const TYPE = 'image/png';

/**
 * The inlined import is a data URL, so the image is the base64 text after the first comma. It is
 * decoded once, when the module loads.
 */
export const LOGO_BYTES = Buffer.from(logo.slice(logo.indexOf(',') + 1), 'base64');

export function addBranding(demo: DemoBuilder, branchIds: readonly string[]): void {
  // The image is stored once. The gym's row and the row of each branch all refer to it by the same
  // key, so a different key in any of them would need an object of its own.
  new ObjectStorage(demo.store, new Clock()).put(demo.gymId, KEY, TYPE, LOGO_BYTES);
  const uploaded = demo.at(demo.daysAgo(700), '13:20');
  demo.add(gymBranding, { logo_r2_key: KEY, logo_mime_type: TYPE, logo_uploaded_at: uploaded, created_at: uploaded });
  for (const branch_id of branchIds)
    demo.add(branchTicketBranding, {
      branch_id,
      ticket_logo_r2_key: KEY,
      ticket_logo_mime_type: TYPE,
      ticket_logo_uploaded_at: uploaded,
      ticket_footer_message: '¡Gracias por entrenar con Ánimo!',
      created_at: uploaded,
    });
}
