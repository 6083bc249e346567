/** What the provider portal is to each kind of provider. */

/** Technicians who maintain equipment, or suppliers of products. */
export type PortalKind = 'mantenimiento' | 'productos';

/**
 * Keyed by PortalKind, so a new kind doesn't compile until it has all its texts. Most of them
 * speak to the gym; `cierre` speaks to the provider, as the last line of the message with their
 * credentials.
 */
export const PORTAL_TEXTS: Record<
  PortalKind,
  {
    externo: string;
    queVera: string;
    correo: string;
    descripcion: string;
    buscar: string;
    vacio: string;
    cierre: string;
    /**
     * For an e-mail that already has an account of the other kind: under `mantenimiento` the name
     * is that of a supplier of products, under `productos` that of a technician.
     */
    yaExiste: (name: string) => string;
  }
> = {
  mantenimiento: {
    externo: 'Técnico externo',
    queVera: 'verá en su portal las órdenes que le asignes, con fotos y detalle.',
    correo: 'contacto@taller.example',
    descripcion: 'Técnicos verificados por Nubo. Al agregarlo, le asignas órdenes y las ve en su portal.',
    buscar: 'Nombre, empresa o especialidad',
    vacio: 'El directorio aún no tiene proveedores.',
    cierre: 'Ahí verás las órdenes que te asignemos.',
    yaExiste: (name) =>
      `Es la cuenta de ${name}, que ya te surte productos. Con el acceso verá también las órdenes que le asignes`,
  },
  productos: {
    externo: 'Proveedor externo',
    queVera: 'verá en su portal los pedidos que le hagas: los confirma, los ajusta y avisa cuándo los envía.',
    correo: 'ventas@proveedor.example',
    descripcion: 'Proveedores verificados por Nubo. Al agregarlo, le haces pedidos y los ve en su portal.',
    buscar: 'Nombre, empresa o lo que surte',
    vacio: 'El directorio aún no tiene proveedores de productos.',
    cierre: 'Ahí verás los pedidos que te hagamos.',
    yaExiste: (name) =>
      `Es la cuenta de ${name}, que ya te da mantenimiento. Con el acceso verá también tus pedidos en su portal`,
  },
};

/** A setting of the installation, which the main process writes into the page; empty without it. */
export const providerPortalUrl = (): string =>
  document.querySelector<HTMLMetaElement>('meta[name="nubo-provider-portal"]')?.content ?? '';

interface Credentials {
  nombre: string;
  gimnasio: string;
  /** Null when it isn't known: the provider has it. */
  correo: string | null;
  contrasena: string;
  tipo?: PortalKind;
}

/**
 * Lines without a value are left out whole, so the message has three lines at least (greeting,
 * password, closing) and five with both address and user. Without `tipo` it closes with the words
 * for maintenance.
 */
export const portalCredentialsMessage = ({
  nombre,
  gimnasio,
  correo,
  contrasena,
  tipo = 'mantenimiento',
}: Credentials): string => {
  // Read at each call and not once at load, so the message follows the page as it is now.
  const portal = providerPortalUrl();
  return [
    `Hola ${nombre}, ya tienes acceso al portal de proveedores de ${gimnasio}.`,
    ...(portal ? [`Entra en ${portal}`] : []),
    ...(correo ? [`Usuario: ${correo}`] : []),
    `Contraseña temporal: ${contrasena}`,
    `Te pedirá cambiarla al entrar. ${PORTAL_TEXTS[tipo].cierre}`,
  ].join('\n');
};
