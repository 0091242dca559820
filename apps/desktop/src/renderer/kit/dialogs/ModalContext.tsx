import { createContext, use, useEffect, useId, useState, type ReactNode } from 'react';
import { createModalRegistry, type ModalRegistry } from './modal-registry.ts';

const ModalContext = createContext<ModalRegistry | null>(null);

export function ModalProvider({ children }: { children: ReactNode }) {
  const [registry] = useState(createModalRegistry);
  return <ModalContext value={registry}>{children}</ModalContext>;
}

export function useModalRegistry(): ModalRegistry {
  const registry = use(ModalContext);
  if (!registry) throw new Error('useModalRegistry must be used within a ModalProvider');
  return registry;
}

/** For dialogs: while one is open, a request to close the window closes it instead. */
export function useRegisterModal(isOpen: boolean, onClose: () => void, priority = 0): void {
  const { registerModal } = useModalRegistry();
  const id = useId();
  useEffect(
    () => (isOpen ? registerModal(id, onClose, priority) : undefined),
    [isOpen, onClose, priority, registerModal, id],
  );
}
