export type Question = {
  title: string;
  /** One paragraph each. */
  lines: readonly string[];
  cancelLabel: string;
  /** Without one there is nothing to agree to: the owner is only told. */
  confirmLabel?: string;
  /** For a question whose no is a decision, and not the same as no answer. */
  denyLabel?: string;
};

export type Choice = 'confirmed' | 'denied' | null;

/** Asks over everything else on the page; null when the owner pressed neither yes nor no. */
export function askOwner({ title, lines, cancelLabel, confirmLabel, denyLabel }: Question): Promise<Choice> {
  const dialog = document.createElement('dialog');
  const box = document.createElement('div');
  const actions = document.createElement('div');
  const paragraphs = lines.map((line) => textElement('p', line));
  const cancel = textElement('button', cancelLabel);
  const deny = textElement('button', denyLabel ?? '');
  const confirm = textElement('button', confirmLabel ?? '');

  dialog.className = 'tl-overlay';
  // The page's policy takes no style attribute; single properties it does.
  Object.assign(dialog.style, { width: '100%', height: '100%', maxWidth: 'none', maxHeight: 'none', border: '0' });
  dialog.setAttribute('role', 'alertdialog');
  dialog.setAttribute('aria-label', title);
  box.className = 'tl-dialog';
  actions.className = 'tl-dialog-actions';
  cancel.className = 'tl-btn';
  deny.className = 'tl-btn';
  confirm.className = 'tl-btn tl-btn--primary';
  actions.append(cancel, ...(denyLabel ? [deny] : []), ...(confirmLabel ? [confirm] : []));
  box.append(textElement('h2', title), ...paragraphs, actions);
  dialog.append(box);
  document.body.append(dialog);

  return new Promise((resolve) => {
    dialog.addEventListener('close', () => {
      dialog.remove();
      const choice = dialog.returnValue;
      resolve(choice === 'confirmed' || choice === 'denied' ? choice : null);
    });
    onPress(cancel, '');
    onPress(deny, 'denied');
    onPress(confirm, 'confirmed');
    dialog.showModal();
    cancel.focus();
  });

  /** The second half of the double click that led to the question is no answer to it. */
  function onPress(button: HTMLElement, answer: string): void {
    button.addEventListener('click', ({ detail }) => detail < 2 && dialog.close(answer));
  }

  function textElement(name: string, text: string): HTMLElement {
    const element = document.createElement(name);
    element.textContent = text;
    return element;
  }
}

/** Lets the owner choose where a text is saved, and writes it there; null when the choice is dismissed. */
export async function saveText({ fileName, text }: { fileName: string; text: string }): Promise<string | null> {
  const pick: (options: object) => Promise<FileSystemFileHandle> = Reflect.get(globalThis, 'showSaveFilePicker');
  const file = await pick({ suggestedName: fileName }).catch((error: unknown) => {
    if (error instanceof DOMException && error.name === 'AbortError') return null;
    throw error;
  });
  if (!file) return null;
  const writable = await file.createWritable();
  await writable.write(text);
  await writable.close();
  return file.name;
}

/** Lets the owner choose a file; null when the choice is dismissed. */
export function chooseFile(): Promise<File | null> {
  const input = document.createElement('input');
  input.type = 'file';
  return new Promise((resolve) => {
    input.addEventListener('change', () => resolve(input.files?.[0] ?? null));
    input.addEventListener('cancel', () => resolve(null));
    input.click();
  });
}
