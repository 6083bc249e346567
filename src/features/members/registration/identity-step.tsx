/** Who the new member is, and their photo. */
import { Camera } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/common/ui/controls/button';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { Field } from '@/common/ui/fields/field';
import { HeldPicture } from '@/features/members/photo/public/held-picture';
import type { EstadoDeSubida } from '@/features/members/photo/public/member-photo-upload';
import { CapturaDeFotoDialog } from '@/features/members/photo/public/photo-capture-dialog';
import { ColonySearch } from '@/features/people/colonies/public/colony-search';
import { type Colony, useColonyById } from '@/features/people/colonies/public/use-colonies';
import type { UserIdentityApi } from '@/features/people/identity/public/use-user-identity-section';
import { UserIdentitySection } from '@/features/people/identity/public/user-identity-section';
import type { RegistrationPhoto } from './use-registration-photo';

/**
 * Draws the photo row and the identity fields from state that the caller owns, so leaving or
 * hiding the step loses nothing that was typed. The colony field is handed to the identity section
 * as a slot, but reads and writes the same identity values. A picture taken in the dialog goes out
 * through choose, and the upload's phase comes back as the status text and the spinner. The only
 * state kept here is whether the camera dialog is open.
 */
export const IdentityStep = ({ identity, photo }: { identity: UserIdentityApi; photo: RegistrationPhoto }) => (
  <>
    <RegistrationPhotoField photo={photo} />
    <UserIdentitySection api={identity} colonySlot={<ColonyField identity={identity} />} />
  </>
);

function ColonyField({ identity }: { identity: UserIdentityApi }) {
  const { values, setField, fieldErrors, isLinked } = identity;
  const { data } = useColonyById(values.colonyId);
  // While the lookup has no row, the field is filled from the form's own id and name, so the
  // choice doesn't vanish: id 'c1' with name 'Centro' gives a colony 'Centro' with an empty postal
  // code and no zone. An empty id means that nothing is chosen.
  const chosen: Colony | null = values.colonyId
    ? (data?.data[0] ?? { id: values.colonyId, name: values.colonyName, postalCode: '', zone: null })
    : null;
  return (
    <Field label="Colonia *" error={fieldErrors.colonyId}>
      <ColonySearch
        value={chosen}
        onChange={(colony) => {
          // The id and the name are set together, because the name stands in until the id is
          // looked up. Clearing the search passes no colony and empties both.
          setField('colonyId', colony?.id ?? '');
          setField('colonyName', colony?.name ?? '');
        }}
        placeholder="Buscar colonia por nombre o código postal..."
        disabled={isLinked}
      />
    </Field>
  );
}

/**
 * Keyed by the phase type, so a new phase doesn't compile until it has a text.
 */
const UPLOAD_TEXTS: Record<EstadoDeSubida['fase'], string> = {
  subiendo: 'Subiendo…',
  lista: 'Lista',
  falló: 'No se subió. Tómala otra vez o desde el perfil.',
};

/**
 * The outer photo is the whole upload state, the inner one the picture itself. The picture shows
 * whenever there is one, whatever the upload's phase: after a failed upload it stays visible, next
 * to the text that says so.
 */
function RegistrationPhotoField({ photo: { photo, upload, choose, drop } }: { photo: RegistrationPhoto }) {
  const [isTaking, setIsTaking] = useState(false);
  return (
    <div className="flex items-center gap-3 pb-2 sm:col-span-2">
      <span className="relative flex size-14 shrink-0 items-center justify-center overflow-hidden rounded-full border border-line bg-recessed text-secondary">
        {photo ? (
          <HeldPicture content={photo} alt="Foto del socio" className="size-full object-cover" />
        ) : (
          <Camera aria-hidden className="size-5" />
        )}
        {upload?.fase === 'subiendo' && <LoadingSpinner size="sm" className="absolute inset-0 bg-card/60" />}
      </span>
      <div className="min-w-0 flex-1">
        <p className="text-sm font-medium">Foto (opcional)</p>
        <p role="status" className="text-sm text-secondary">
          {upload ? UPLOAD_TEXTS[upload.fase] : 'Ayuda a recepción a reconocerlo en la entrada.'}
        </p>
      </div>
      {photo && (
        <Button variant="neutral" text size="small" onClick={drop}>
          Quitar
        </Button>
      )}
      <Button variant="neutral" size="small" icon={<Camera aria-hidden />} onClick={() => setIsTaking(true)}>
        {photo ? 'Cambiar foto' : 'Tomar foto'}
      </Button>
      <CapturaDeFotoDialog open={isTaking} onOpenChange={setIsTaking} onFoto={choose} />
    </div>
  );
}
