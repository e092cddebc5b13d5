/** One file a subsystem, loaded together. */
export const files = import.meta.glob<Record<string, string>>('./fr/*.json', {
  import: 'default',
  eager: true,
})
