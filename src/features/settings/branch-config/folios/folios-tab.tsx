/** How the branch numbers its members and its sales. */
import type { ReactNode } from 'react';
import type { AccessKey } from '@/common/access/access-tree';
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { MAX_FOLIO_PREFIX_LENGTH } from '@/common/rules/settings/folio-series';
import { composeFolio, FOLIO_PAD, FOLIO_PAD_WIDE, folioNumber, folioPrefix, folioSeries } from '@/common/text/folios';
import { mergeClassNames } from '@/common/ui/class-names';
import { Fact, Facts } from '@/common/ui/display/facts';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { CardPair, Inset, SettingsCard } from '@/features/settings/layout/public/settings-cards';
import { SaveButton, SettingsForm } from '@/features/settings/layout/public/settings-form';
import { ConfigTab } from '../config-tab';
import type { FolioSettings, PrefixField } from './use-folio-settings';

/**
 * Both cards get the whole settings object and pick their own part. `isLoading` is common to them,
 * so they leave the loading state together.
 */
export const FoliosTab = ({ folios }: { folios: FolioSettings }) => (
  <ConfigTab
    title="Configuración de Folios"
    intro="Define los prefijos para identificar socios y ventas de esta sucursal."
  >
    <CardPair>
      <MemberNumberCard {...folios} />
      <SalesFolioCard {...folios} />
    </CardPair>
  </ConfigTab>
);

const UNSAVED = 'Vista previa del prefijo que estás escribiendo. Se aplicará cuando guardes.';
const NOT_ASKED = 'No se pudo consultar al servidor. Revisa la conexión y pulsa «Actualizar».';

const NOT_COUNTED = 'No se pudieron leer los socios guardados en este equipo. Pulsa «Actualizar».';
const DOWNLOADING = 'Este equipo todavía descarga los datos del gimnasio.';
const NOT_CONNECTED = 'Sin conexión: este equipo aún no descarga los datos del gimnasio. Revisa el internet.';

/**
 * Takes the last number used, with 0 meaning that the series has none yet. That case, like a
 * missing series, reads "Ninguno" instead of a folio numbered zero.
 */
const lastIssued = (series: string | null | undefined, number: number, width: number) =>
  series && number > 0 ? composeFolio(series, number, width) : 'Ninguno';

function MemberNumberCard({ year, memberPrefix, memberPreview, isLoading }: FolioSettings) {
  // Before the first sync the replica lacks members, and would promise a number that is taken.
  const { hasSynced, connected } = useSyncStatus();
  // Undefined before the first sync, while the count is being read, and when it failed. Everything
  // below treats the three alike, and only the note tells them apart.
  const preview = hasSynced ? memberPreview.data : undefined;
  // After the sync only a failed read is worth a remark; a count still under way gives none.
  // Before it, the connection decides: connected means the data is on its way, otherwise the user
  // has to look at the network.
  const whyNone = hasSynced ? memberPreview.error && NOT_COUNTED : connected ? DOWNLOADING : NOT_CONNECTED;
  // The examples are built by the functions that build the real preview, so they can't drift from
  // the format. In 2026, "GDL" gives GDL-26-00001 and an empty prefix gives 2026-00001.
  const firstOf = (prefix: string) => composeFolio(folioPrefix(prefix, year), 1, FOLIO_PAD);
  return (
    <SettingsCard
      title="Número de Socio"
      description={`Formato: PREFIJO-AA-${'N'.repeat(FOLIO_PAD)} (ej: ${firstOf('GDL')}). Sin prefijo se numera con el año: ${firstOf('')}.`}
      isLoading={isLoading}
    >
      <PrefixForm access="settings.branch_config.member_folio" field={memberPrefix} />
      <NextFolio
        label="Próximo número:"
        folio={preview?.nextMemberNumber ?? 'Sincronizando...'}
        isDimmed={!preview}
        note={preview ? memberPrefix.isUnsaved && UNSAVED : whyNone}
      />
      <Facts>
        <Fact name="Serie en uso:">{preview?.series}</Fact>
        <Fact name="Último emitido:">
          {preview ? lastIssued(preview.series, preview.lastSequence, FOLIO_PAD) : null}
        </Fact>
      </Facts>
    </SettingsCard>
  );
}

/**
 * Works everything out from a single string, the next folio as the server tells it, without
 * counting sales on this device.
 */
function SalesFolioCard({ salesPrefix, salesPreview, isLoading }: FolioSettings) {
  // Empty until there is an answer, and after a failure with nothing to show. While another prefix
  // is being asked for, the previous folio stays here, which is why `isFetching` dims it too.
  const next = salesPreview.data?.nextFolio ?? '';
  const series = folioSeries(next);
  // The last folio is the next one minus 1: QRO-000042 gives QRO-000041. A next folio of 1 leaves
  // 0, and so does one whose number can't be read, since it counts as 1; both show "Ninguno".
  return (
    <SettingsCard
      title="Folio de Ventas"
      description={`Formato: PREFIJO-${'N'.repeat(FOLIO_PAD_WIDE)} (ej: ${composeFolio('GDL', 1, FOLIO_PAD_WIDE)})`}
      isLoading={isLoading}
    >
      <PrefixForm access="settings.branch_config.sales_folio" field={salesPrefix} />
      <NextFolio
        label="Próximo folio:"
        folio={next || 'Cargando...'}
        isDimmed={!next || salesPreview.isFetching}
        note={next ? salesPrefix.isUnsaved && UNSAVED : salesPreview.isError && NOT_ASKED}
      />
      <Facts>
        <Fact name="Prefijo en uso:">{series}</Fact>
        <Fact name="Último emitido:">
          {next ? lastIssued(series, (folioNumber(next) ?? 1) - 1, FOLIO_PAD_WIDE) : null}
        </Fact>
      </Facts>
    </SettingsCard>
  );
}

/**
 * Each prefix has its own form, so Enter or the button saves that one alone, under its own access
 * key. The button only changes colour when there is something unsaved; it is not disabled
 * otherwise.
 */
const PrefixForm = ({ access, field }: { access: AccessKey; field: PrefixField }) => (
  <SettingsForm access={access} onSave={field.save} className="mt-auto -mb-4">
    <Field label="Prefijo">
      <div className="flex gap-2">
        <Input
          maxLength={MAX_FOLIO_PREFIX_LENGTH}
          placeholder="GDL, CDMX, MTY"
          value={field.text}
          onChange={({ target }) => field.change(target.value)}
        />
        <SaveButton variant={field.isUnsaved ? 'primary' : 'neutral'} className="h-10" isLoading={field.isSaving}>
          Guardar
        </SaveButton>
      </div>
    </Field>
  </SettingsForm>
);

interface NextFolioProps {
  label: string;
  /**
   * Either a real folio or the waiting text that stands in for it.
   */
  folio: string;
  /**
   * True while `folio` is a waiting text or may still belong to the previous prefix.
   */
  isDimmed: boolean;
  /** A remark about the folio, if there is one. */
  note: ReactNode;
}

/**
 * The note's line keeps its height when empty, so the card doesn't jump as remarks come and go.
 * Callers may pass false or undefined, which React draws as nothing.
 */
const NextFolio = ({ label, folio, isDimmed, note }: NextFolioProps) => (
  <Inset>
    <p className="text-sm text-secondary">{label}</p>
    <p className={mergeClassNames('font-display text-2xl font-semibold tabular-nums', isDimmed && 'text-secondary')}>
      {folio}
    </p>
    <p className="min-h-4 text-xs text-warning">{note}</p>
  </Inset>
);
