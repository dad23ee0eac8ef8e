interface TextBlock {
  kind: 'title' | 'heading' | 'item' | 'link' | 'text'
  text: string
}

const kindOf = (line: string): TextBlock['kind'] => {
  if (line.startsWith('# ')) return 'heading'
  if (line.startsWith('（')) return 'item'
  return line.startsWith('https://') ? 'link' : 'text'
}

/** A legal text by its lines: the first is the title, "# " begins a heading. */
export const textBlocks = (source: string): TextBlock[] =>
  source
    .split('\n')
    .filter((line) => line.trim())
    .map((line, index) => ({
      kind: index ? kindOf(line) : 'title',
      text: line.replace(/^# /, ''),
    }))
