package app.velno.storage

import java.io.ByteArrayOutputStream
import java.util.zip.CRC32
import java.util.zip.Deflater
import java.util.zip.Inflater

/** Deflated bytes, "raw" or with the header and the checksum of zlib around them. */
internal object Compression {
  private const val STEP = 64 * 1024

  fun deflate(bytes: ByteArray, raw: Boolean): ByteArray {
    val deflater = Deflater(Deflater.BEST_COMPRESSION, raw)
    try {
      deflater.setInput(bytes)
      deflater.finish()
      return collect(Int.MAX_VALUE, deflater::finished, deflater::deflate)
    } finally {
      deflater.end()
    }
  }

  fun inflate(bytes: ByteArray, raw: Boolean, limit: Int): ByteArray {
    val inflater = Inflater(raw)
    try {
      // Raw bytes need one more after their end, whatever it is.
      inflater.setInput(if (raw) bytes.copyOf(bytes.size + 1) else bytes)
      return collect(limit, inflater::finished, inflater::inflate)
    } finally {
      inflater.end()
    }
  }

  // As a double, since the script has no other numbers.
  fun crc32(bytes: ByteArray): Double = CRC32().apply { update(bytes) }.value.toDouble()

  private fun collect(limit: Int, finished: () -> Boolean, next: (ByteArray) -> Int): ByteArray {
    val output = ByteArrayOutputStream()
    val step = ByteArray(STEP)
    while (!finished()) {
      val count = next(step)
      require(count > 0 || finished()) { "The compressed bytes end too early" }
      require(count <= limit - output.size()) { "More bytes than allowed" }
      output.write(step, 0, count)
    }
    return output.toByteArray()
  }
}
