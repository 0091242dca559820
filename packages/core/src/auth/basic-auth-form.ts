// What every form goes by that takes a user name and a password. Some services want a key as the name, and no password.

export function validateBasicAuthCredentials(
  username: string,
  password: string,
  passwordRequired = true,
): boolean {
  return username.trim() !== '' && (!passwordRequired || password.trim() !== '');
}

/** Gives the password to send. One that nobody asked for may come from a password manager, and stays here. */
export function getPasswordValue(password: string, passwordRequired = true): string {
  return passwordRequired ? password.trim() : '';
}

export function getPasswordLabel(label: string, passwordRequired = true): string {
  return passwordRequired ? label : `${label} (optional)`;
}

export function getPasswordPlaceholder(label: string, passwordRequired = true): string {
  return passwordRequired ? `Enter ${label.toLowerCase()}` : 'Optional - leave blank';
}
