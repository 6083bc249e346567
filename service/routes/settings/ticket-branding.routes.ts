/** The gym's logo, each branch's ticket logo and footer, and upload URLs for these images and the gym's documents. */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import type { TableDefinition } from '@main/powersync/tables/define-table';
import { branches, branchTicketBranding, gymBranding } from '@main/powersync/tables/gym.tables';
import { Refusal } from '../../core/errors';
import { fieldsOf, readBody, readFields } from '../../core/fields';
import { changeRow, createRow, requireOwn } from '../../core/resources';
import { requireRight, type Right } from '../../core/rights';
import { route, type Call, type Route } from '../../core/routes';
import type { Row } from '../../core/rows';

/**
 * The upload route admits whoever holds one of three rights; this table then narrows that to the
 * right of the requested kind. The image pattern wants at least one character after the slash, so
 * `image/png` passes and `image/` does not. The PDF pattern is anchored at both ends, so a type
 * with a parameter behind it is refused.
 */
const STORED_KINDS = {
  'gym-logo': { right: 'settings.branch_config.save', types: /^image\/./ },
  'branch-ticket-logo': { right: 'settings.printer_config.branding', types: /^image\/./ },
  'gym-document': { right: 'settings.branch_config.documents', types: /^application\/pdf$/ },
} as const;

const upload = z.strictObject({
  kind: z.enum(['gym-logo', 'branch-ticket-logo', 'gym-document']),
  gymId: z.string(),
  branchId: z.string().optional(),
  mimeType: z.string(),
});

interface Branding {
  path: `/${string}`;
  table: TableDefinition;
  right: Right;
  /** The property that names the owner. */
  owner: 'gymId' | 'branchId';
  /** Each owner has one row at most. */
  ownerOf: (call: Call) => Row;
  /** What a body may carry besides its owner. */
  fields: string;
  /** The prefix of the logo's columns. */
  logo: string;
}

/**
 * Builds the same pair of routes for each kind of owner. The POST creates the owner's row or
 * changes the one that exists, so a client need not know which of the two applies.
 */
function brandingRoutes({ path, table, right, owner: ownerProperty, ownerOf, fields, logo }: Branding): Route[] {
  const changeable = fieldsOf(table, fields);
  return [
    route(`POST ${path}`, right, (call) => {
      const owner = ownerOf(call);
      // The owner is not among the `changeable` fields, so it is taken out before they are read.
      // It comes back from `owner` only when a row is created.
      const { [ownerProperty]: _, ...sent } = call.body;
      const changes = readFields(sent, changeable);
      // Only a body with a new key moves the upload time; saving just the ticket footer leaves it
      // as it was.
      if (changes[`${logo}_r2_key`]) changes[`${logo}_uploaded_at`] = call.clock.iso();
      // `owner` holds a single column, such as `gym_id`, and its value. The column name becomes
      // part of the SQL text, where a placeholder cannot stand, so it must come from `ownerOf` and
      // not from the names in a body; the id is bound.
      const [[column, id]] = Object.entries(owner) as [[string, string]];
      const known = call.store.get<{ id: string }>(`SELECT id FROM "${table.name}" WHERE ${column} = ?`, id);
      if (known) return changeRow(call, table, known.id, changes);
      return createRow(call, table, { id: randomUUID(), ...owner, ...changes }).record;
    }),
    // Clears only the logo: the ticket footer is in the same row.
    route(`DELETE ${path}/:id`, right, (call) => {
      const columns = ['public_url', 'mime_type', 'r2_key', 'uploaded_at'];
      // With the prefix `ticket_logo` this gives `ticket_logo_public_url`, `ticket_logo_mime_type`
      // and so on, each set to null.
      const nothing = Object.fromEntries(columns.map((column) => [`${logo}_${column}`, null]));
      return changeRow(call, table, call.params.id!, nothing);
    }),
  ];
}

export default [
  ...brandingRoutes({
    path: '/gym-branding',
    table: gymBranding,
    right: 'settings.branch_config.save',
    owner: 'gymId',
    ownerOf: ({ body, session }) => {
      if (body.gymId !== session.gymId) throw new Refusal(400, ['gymId must be the own gym']);
      return { gym_id: session.gymId };
    },
    fields: 'logoPublicUrl logoMimeType logoR2Key',
    logo: 'logo',
  }),
  ...brandingRoutes({
    path: '/branch-ticket-branding',
    table: branchTicketBranding,
    right: 'settings.printer_config.branding',
    owner: 'branchId',
    // Reading the property through `fieldsOf` turns `branchId` into the column name that the
    // lookup above needs.
    ownerOf: ({ body }) => readFields({ branchId: body.branchId }, fieldsOf(branchTicketBranding, 'branchId')),
    fields: 'ticketLogoPublicUrl ticketLogoMimeType ticketLogoR2Key ticketFooterMessage',
    logo: 'ticket_logo',
  }),

  route(
    'POST /storage/presigned-upload-url',
    ['settings.branch_config.save', 'settings.branch_config.documents', 'settings.printer_config.branding'],
    (call) => {
      const { storageAddress, objects, session } = call;
      const { kind, gymId, branchId, mimeType } = readBody(call.body, upload);
      const { right, types } = STORED_KINDS[kind];
      // Can only be checked once the body is read, because the right depends on `kind`.
      requireRight(call, right);
      if (gymId !== session.gymId) throw new Refusal(400, ['gymId must be the own gym']);
      // The branch is checked but does not enter the key or the URLs.
      if (branchId !== undefined) requireOwn(call, branches, branchId);
      if (!types.test(mimeType)) throw new Refusal(400, [`mimeType is not allowed for ${kind}`]);
      // A fresh UUID for every request, so a new logo never takes the key of an earlier one, and
      // rows that hold the old key still point to the old object.
      const r2Key = `${kind}/${randomUUID()}`;
      return {
        uploadUrl: storageAddress + objects.pathFor('PUT', session.gymId, r2Key),
        publicUrl: `${storageAddress}/${r2Key}`,
        r2Key,
      };
    },
  ),
];
