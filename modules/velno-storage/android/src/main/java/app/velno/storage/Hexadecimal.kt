package app.velno.storage

/** Bytes as lower-case hexadecimal digits in ASCII, and back. */
internal object Hexadecimal {
  private val digits = "0123456789abcdef".toByteArray(Charsets.US_ASCII)

  /** The value of each character, negative for those that are no digits. */
  private val values = IntArray(256) { Character.digit(it, 16) }

  fun encode(bytes: ByteArray): ByteArray {
    val encoded = ByteArray(bytes.size * 2)
    for (index in bytes.indices) {
      val byte = bytes[index].toInt()
      encoded[2 * index] = digits[byte shr 4 and 15]
      encoded[2 * index + 1] = digits[byte and 15]
    }
    return encoded
  }

  fun decode(encoded: ByteArray): ByteArray {
    require(encoded.size % 2 == 0) { "An odd number of hexadecimal digits" }
    val bytes = ByteArray(encoded.size / 2)
    var seen = 0
    for (index in bytes.indices) {
      val byte = (values[encoded[2 * index].toInt() and 255] shl 4) or
        values[encoded[2 * index + 1].toInt() and 255]
      seen = seen or byte
      bytes[index] = byte.toByte()
    }
    require(seen >= 0) { "Characters that are no hexadecimal digits" }
    return bytes
  }
}
