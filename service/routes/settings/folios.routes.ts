/** The prefixes with which a branch numbers its sales and its members. */
import { z } from 'zod';
import { MAX_FOLIO_PREFIX_LENGTH } from '@/common/rules/settings/folio-series';
import { branches } from '@main/powersync/tables/gym.tables';
import { findSaleCounter, previewSaleFolio, setMemberPrefix, setSalePrefix } from '../../books/folios';
import { readBody } from '../../core/fields';
import { requireOwn } from '../../core/resources';
import { type Call, route } from '../../core/routes';

/**
 * Trimming comes first, so the limit counts the text that is kept, and a prefix of blanks becomes
 * empty and then null, which means no prefix.
 */
const prefixText = z
  .string()
  .trim()
  .max(MAX_FOLIO_PREFIX_LENGTH)
  .transform((text) => text || null);

const salePrefix = z.strictObject({ prefix: prefixText });
/**
 * Takes null as well as an empty text, whereas the sales prefix can be cleared just with an empty
 * text.
 */
const memberPrefix = z.strictObject({ prefix: prefixText.nullable() });

/**
 * Goes through requireOwn so that a branch the caller's gym does not own is refused before a
 * counter is read or changed.
 */
const branchOf = (call: Call) => requireOwn(call, branches, call.params.branchId!).id;

export default [
  route('GET /sales-folios/:branchId', 'settings.branch_config', (call) => ({
    prefix: findSaleCounter(call, branchOf(call))?.prefix ?? null,
  })),
  route('GET /sales-folios/:branchId/next-folio', 'settings.branch_config', (call) => {
    // The empty default comes first and a prefix in the query replaces it, so a query without one
    // previews the unprefixed series.
    const { prefix } = readBody({ prefix: '', ...Object.fromEntries(call.query) }, salePrefix);
    // Called for its refusal alone: the preview is asked for by prefix, not by branch.
    requireOwn(call, branches, call.params.branchId!);
    return { nextFolio: previewSaleFolio(call, prefix) };
  }),
  route('PATCH /sales-folios/:branchId', 'settings.branch_config.sales_folio', (call) => {
    const { prefix } = readBody(call.body, salePrefix);
    setSalePrefix(call, branchOf(call), prefix);
    return { prefix };
  }),
  route('PATCH /members/folio-config/:branchId/prefix', 'settings.branch_config.member_folio', (call) => {
    const { prefix } = readBody(call.body, memberPrefix);
    return {
      message: 'Prefijo de socios guardado correctamente',
      config: { exists: true, ...setMemberPrefix(call, branchOf(call), prefix) },
    };
  }),
];
