package app.velno.storage

import android.content.Context
import android.security.keystore.KeyGenParameterSpec
import android.security.keystore.KeyProperties
import android.util.Base64
import java.io.IOException
import java.security.Key
import java.security.KeyStore
import javax.crypto.BadPaddingException
import javax.crypto.Cipher
import javax.crypto.KeyGenerator
import javax.crypto.spec.GCMParameterSpec
import org.json.JSONObject

/**
 * Short secret texts, kept in the place and the form of expo-secure-store, which removes them. Its
 * own reading and writing take every failure of the phone's key store for a missing key. They then
 * delete the item, or make a new key in place of the one that all items share.
 */
internal class SecureItems(context: Context) {
  private val items = context.getSharedPreferences("SecureStore", Context.MODE_PRIVATE)

  /** Null without an item, or when the key to it is gone for good. Throws when it can't tell. */
  fun get(name: String): String? {
    // Old versions of the package used the plain name, and another key.
    val text = items.getString("$PREFIX$name", null) ?: items.getString(name, null) ?: return null
    val item = JSONObject(text)
    val alias = if (item.optBoolean("usesKeystoreSuffix")) ALIAS else OLD_ALIAS
    val key = findKey(alias) ?: return null

    val cipher = Cipher.getInstance(CIPHER)
    cipher.init(Cipher.DECRYPT_MODE, key, GCMParameterSpec(item.getInt("tlen"), item.bytes("iv")))
    return try {
      String(cipher.doFinal(item.bytes("ct")), Charsets.UTF_8)
    } catch (_: BadPaddingException) {
      null
    }
  }

  fun set(name: String, value: String) {
    val cipher = Cipher.getInstance(CIPHER)
    cipher.init(Cipher.ENCRYPT_MODE, findKey(ALIAS) ?: makeKey())
    // The key store makes the nonce, and forgets it with the last byte.
    val nonce = cipher.iv
    val item = JSONObject()
      .put("ct", base64(cipher.doFinal(value.toByteArray())))
      .put("iv", base64(nonce))
      .put("tlen", TAG_BITS)
      .put("scheme", "aes")
      .put("usesKeystoreSuffix", true)
      .put("keystoreAlias", "key_v1")
      .put("requireAuthentication", false)

    val known = listOf("$PREFIX$name", name).associateWith { items.getString(it, null) }
    val saved = items.edit().putString("$PREFIX$name", item.toString()).remove(name).commit()
    if (saved) return
    // On a full disk, the system keeps the new item in memory alone, where it would read as saved.
    val back = items.edit()
    for ((stored, text) in known) back.putString(stored, text)
    back.commit()
    throw IOException("The item \"$name\" could not be saved")
  }

  /** Of all that a key store answers, only this tells a missing key (null) from a failure. */
  private fun findKey(alias: String): Key? =
    KeyStore.getInstance(KEY_STORE).apply { load(null) }.getKey(alias, null)

  private fun makeKey(): Key {
    val purposes = KeyProperties.PURPOSE_ENCRYPT or KeyProperties.PURPOSE_DECRYPT
    val form = KeyGenParameterSpec.Builder(ALIAS, purposes)
      .setKeySize(KEY_BITS)
      .setBlockModes(KeyProperties.BLOCK_MODE_GCM)
      .setEncryptionPaddings(KeyProperties.ENCRYPTION_PADDING_NONE)
      .build()
    val generator = KeyGenerator.getInstance(KeyProperties.KEY_ALGORITHM_AES, KEY_STORE)
    return generator.apply { init(form) }.generateKey()
  }

  private fun base64(bytes: ByteArray): String = Base64.encodeToString(bytes, Base64.NO_WRAP)

  private fun JSONObject.bytes(name: String): ByteArray =
    Base64.decode(getString(name), Base64.NO_WRAP)

  private companion object {
    const val PREFIX = "key_v1-"
    const val CIPHER = "AES/GCM/NoPadding"
    const val OLD_ALIAS = "$CIPHER:key_v1"
    const val ALIAS = "$OLD_ALIAS:keystoreUnauthenticated"
    const val KEY_STORE = "AndroidKeyStore"
    const val KEY_BITS = 256
    const val TAG_BITS = 128
  }
}
