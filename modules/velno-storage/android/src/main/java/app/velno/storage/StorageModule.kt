package app.velno.storage

import android.content.Context
import android.net.Uri
import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import java.io.File
import java.io.FileInputStream
import java.io.RandomAccessFile
import java.nio.ByteBuffer

/** What large stores, backups and archives need done outside the interpreted script. */
class StorageModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("VelnoStorage")

    AsyncFunction("toHexadecimal") { bytes: ByteArray ->
      Hexadecimal.encode(bytes)
    }

    AsyncFunction("fromHexadecimal") { digits: ByteArray ->
      Hexadecimal.decode(digits)
    }

    AsyncFunction("textFromUtf8") { bytes: ByteArray ->
      String(bytes, Charsets.UTF_8)
    }

    AsyncFunction("deflate") { bytes: ByteArray, format: String ->
      Compression.deflate(bytes, raw = format == "raw")
    }

    AsyncFunction("inflate") { bytes: ByteArray, format: String, limit: Int ->
      Compression.inflate(bytes, raw = format == "raw", limit)
    }

    AsyncFunction("crc32") { bytes: ByteArray ->
      Compression.crc32(bytes)
    }

    // Opened anew for each part: the system closes a file that only the script still knows.
    AsyncFunction("readPart") { uri: String, from: Double, length: Int ->
      val context = appContext.reactContext ?: throw Exceptions.ReactContextLost()
      val file = context.contentResolver.openFileDescriptor(Uri.parse(uri), "r")
      requireNotNull(file) { "No file at the URI" }.use {
        val channel = FileInputStream(it.fileDescriptor).channel
        channel.position(from.toLong())
        val rest = (channel.size() - from.toLong()).coerceIn(0, length.toLong())
        val part = ByteBuffer.allocate(rest.toInt())
        while (part.hasRemaining() && channel.read(part) >= 0) Unit
        part.array().copyOf(part.position())
      }
    }

    // Returns when the file's content has reached the storage itself, and no loss of power can
    // take it back.
    AsyncFunction("syncFile") { uri: String ->
      val path = requireNotNull(Uri.parse(uri).path) { "No path in the URI" }
      RandomAccessFile(File(path), "rw").use { it.fd.sync() }
    }

    // A commit without changes writes what an earlier one could not, and says whether it could.
    AsyncFunction("syncSecureItems") {
      val context = appContext.reactContext ?: throw Exceptions.ReactContextLost()
      context.getSharedPreferences(SECURE_ITEMS, Context.MODE_PRIVATE).edit().commit()
    }
  }
}

/** The preferences in which expo-secure-store keeps its items. */
private const val SECURE_ITEMS = "SecureStore"
