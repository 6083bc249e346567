/** The first step of the member import: the template to fill in, and the list that helps to find the names of the plans. */
import { Download, FileSpreadsheet } from 'lucide-react';
import { Button } from '@/common/ui/controls/button';
import { TarjetaDePlantilla } from '@/features/imports/batches/public/import-first-cards';
import { downloadMembershipReference, downloadMemberTemplate, type ReferencePlan } from './member-template';

export const MemberTemplateCard = ({ memberships }: { memberships: readonly ReferencePlan[] }) => (
  <TarjetaDePlantilla
    titulo="Descargar Plantilla"
    subtitulo="Obtén el formato correcto para la importación"
    texto="La plantilla incluye todas las columnas necesarias con instrucciones detalladas para llenar correctamente los datos de tus socios."
    contenido={['Columnas pre-configuradas', 'Instrucciones en cada campo', 'Ejemplos de datos válidos']}
  >
    <Button icon={<Download aria-hidden />} onClick={() => void downloadMemberTemplate()}>
      Descargar Plantilla
    </Button>
    <Button
      variant="neutral"
      text
      icon={<FileSpreadsheet aria-hidden />}
      onClick={() => void downloadMembershipReference(memberships)}
    >
      Descargar referencia de membresías
    </Button>
  </TarjetaDePlantilla>
);
