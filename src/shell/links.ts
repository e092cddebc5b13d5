// Numbers and addresses are typed by people, so none goes into a link as it stands.

/** A phone number without anything but its digits and "+". */
export function dialableNumber(phone: string | null | undefined) {
  return (phone ?? '').replace(/[^+\d]/g, '')
}

export function dialLink(phone: string) {
  return `tel:${dialableNumber(phone)}`
}

/** A mail to this one address: a "?" or "," in it adds no recipient or subject. */
export function mailLink(address: string) {
  return `mailto:${address.trim().split('@').map(encodeURIComponent).join('@')}`
}
